#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"

/// The actions of a step in words, as agents read them: 'activate "B4" (table cell)'.
///
/// The task's page takes these words apart again and tells them in the user's language. Whoever changes their form here
/// changes it in UI/Detail/RecordedAction as well; RecordedActionTest takes actions through both.
namespace ActionWords {

/// Adds what was done to what is told of a step already, and to what it was done where the recording knows that.
/// Moving about, and each field that was filled in, are told once.
void tell(const BundleSemanticAction& action, std::vector<QString>& told);

/// True for the second click of a double click when the first was told last. Telling it makes one of both.
bool isSecondClick(const BundleSemanticAction& action, const std::vector<QString>& told);

/// By its title bar, whatever its program tells to lie there.
bool closesWindow(const BundleSemanticAction& action);

}  // namespace ActionWords
