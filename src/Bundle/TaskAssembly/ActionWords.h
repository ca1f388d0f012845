#pragma once

#include "Core/Models/Bundle/StepAction.h"

/// The actions of a step in words, as agents read them: 'activate "B4" (table cell)'.
namespace ActionWords {

QString of(const StepAction& action);
std::vector<QString> of(const std::vector<StepAction>& actions);

}  // namespace ActionWords
