#pragma once

#include "Core/Async/Background.h"
#include "Platform/AccessibilityAccess.h"
#include "Platform/Microphone.h"
#include "Platform/ScreenRecordingAccess.h"
#include "Platform/Speech/SystemSpeech.h"

#include <QString>

#include <functional>

/// Where a CapturePermissionService gets its answers from: the desktop, unless a test knows better.
/// Only one may throw, which says so.
struct CapturePermissionProbes {
    std::function<bool()> screenPreflight = ScreenRecordingAccess::preflight;
    /// May throw.
    std::function<Async<bool>()> screenAccessProbe = ScreenRecordingAccess::probe;

    std::function<bool()> isWaylandSession = ScreenRecordingAccess::isWaylandSession;

    /// Nobody has to allow the microphone, but there must be one.
    std::function<Async<bool>()> microphoneProbe = [] { return inBackground(Microphone::isConnected); };
    std::function<Async<>(bool wasConnected)> microphoneChange = [](bool wasConnected) {
        return inBackground([=](const std::stop_token& stop) { Microphone::awaitChange(wasConnected, stop); });
    };

    std::function<Async<bool>()> accessibilityProbe = AccessibilityAccess::isEnabled;
    std::function<Async<bool>()> accessibilityRequest = AccessibilityAccess::enable;

    /// Whether the system has a speech recogniser of its own for the language.
    std::function<Async<bool>(QString localeIdentifier)> speechModelReadinessProbe = [](QString locale) -> Async<bool> {
        co_return SystemSpeech::installedModel(locale).has_value();
    };
    /// Whether the application's own speech model is there and undamaged.
    std::function<Async<bool>()> bundledSpeechModelReadinessProbe = []() -> Async<bool> { co_return false; };
};
