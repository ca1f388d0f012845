#pragma once

#include "Core/Models/Library/AgentDescriptor.h"

/// The AI agents that this system knows, whether or not they are installed. Of two that turn out to be one application
/// the first is listed. One whose desktop entry is not called like its identifier needs a line in
/// Platform/Linux/ApplicationAliases.cpp, too.
const std::vector<AgentDescriptor>& knownAgents();
