#pragma once

#include <QString>

/// What is missing in a recording and is told in words of its own, since agents or the user would go wrong without.
namespace KnownGaps {

inline const QString applicationEnded = QStringLiteral("The application ended during the recording.");
/// The reason of a gap, whose detail tells how many there were.
inline const QString moreFilesCopied = QStringLiteral("more-files-copied-than-kept");
/// The reason of a gap, whose detail tells when that was.
inline const QString sessionLocked = QStringLiteral("session-locked");
/// The reason of a gap, whose detail names the browser. It tells nothing of what is clicked until it is started again.
inline const QString silentBrowser = QStringLiteral("browser-tells-nothing");
/// The same for any program that was open when the desktop's accessibility service ended.
inline const QString accessibilityEnded = QStringLiteral("accessibility-service-ended");
/// The reason of a gap, whose detail tells the user why.
inline const QString picturesNotSaved = QStringLiteral("pictures-not-saved");
/// The event that tells that the microphone delivered nothing at all. That is no gap: some demonstrate without a word.
inline const QString noSound = QStringLiteral("audio.recording.silent");

}  // namespace KnownGaps
