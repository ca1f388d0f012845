#pragma once

#include "Platform/ObservedInputEvent.h"

#include <vector>

/// Decides what a recording must not hold: this application itself, password managers, prompts for passwords, and
/// copies that were marked as secret, short-lived or made by a program.
namespace CapturePrivacyPolicy {

/// True for this application and for password managers: no collector looks at them.
bool isExcluded(const RunningApplication& application);
/// True when one of them gets the input, or is in front meanwhile, for this application's menu in the panel, and while
/// the session is locked.
bool isExcluded(const ObservedInputEvent& event);

bool isCredentialApplication(const RunningApplication& application);
/// For applications of which only one name is known: the identifier, the program or the window class.
bool isCredentialApplication(const std::optional<QString>& name);

/// What is known about new content of the clipboard.
struct ClipboardChange {
    std::vector<QString> typeIdentifiers;  ///< the forms in which it is offered
    std::optional<RunningApplication> foreground;
    std::optional<QString> contextBundleIdentifier;  ///< of the latest context snapshot
    std::optional<RunningApplication> source;        ///< who put it there
    std::optional<QString> passwordManagerHint;      ///< its text of the type "x-kde-passwordManagerHint"
};

/// Why the content must not be recorded, in the words of the event that reports the gap; nothing when it may be.
std::optional<QString> clipboardSuppressionReason(const ClipboardChange& change);

}  // namespace CapturePrivacyPolicy
