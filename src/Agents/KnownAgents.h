#pragma once

#include "Core/Models/Library/AgentDescriptor.h"

/// The AI agents that this system knows, whether or not they are installed. Of two that turn out to be one application
/// the first is listed.
const std::vector<AgentDescriptor>& knownAgents();
