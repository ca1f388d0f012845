#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Bundle/StepAction.h"

/// What was done in a step, made of the actions that the recording tells.
namespace StepActions {

/// Adds what was done to what is told of a step already. Moving about, and each field that was filled in, are told
/// once.
void tell(const BundleSemanticAction& action, std::vector<StepAction>& told);
/// The same for what keys have brought onto the clipboard: it joins them when they were told last.
void tellWhatKeysCopied(const BundleSemanticAction& change, std::vector<StepAction>& told);

/// True for the second click of a double click when the first one was told last, and for a third one in a text. Telling
/// it makes one of all.
bool isSecondClick(const BundleSemanticAction& action, const std::vector<StepAction>& told);

/// True for an item that was chosen by keyboard from the list of what is told before it.
bool isChosenByKeyboard(const BundleSemanticAction& action);

/// Whether it is told as closing its window: by the title bar, whatever its program tells to lie there.
bool isToldAsClosing(const BundleSemanticAction& action);
/// Whether it was chosen in a menu that was opened on something without a name, such as a mail in a list.
bool isInMenuOfNamelessOne(const BundleSemanticAction& action);

}  // namespace StepActions
