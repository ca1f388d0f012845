#pragma once

#include "Core/Models/Bundle/StepAction.h"

/// Something that was done in a recorded step, in the user's words: Click “B4”.
QString recordedActionText(const StepAction& action);

/// Of a bundle that has only words for agents: 'activate "B4" (table cell)' is 'Click "B4" (table cell)'.
QString recordedActionText(const QString& words);
