#pragma once

#include <QString>

#include <exception>
#include <vector>

/// What is wrong with the transcript of a recording. It stands among the reasons for which the recording is partial,
/// behind a prefix of its own; work bundles keep these reasons, so their wording stays.
namespace TranscriptionFailures {

/// The reason for a failure.
QString reason(const QString& failure);
/// Whether a reason is about the transcript.
bool isOne(const QString& reason);

/// The failure of a transcript in which much may be misheard.
QString uncertainTranscript();
bool tellOfUncertainTranscript(const std::vector<QString>& reasons);

/// The failure when this computer has no engine that could have understood anything, and why it has none.
QString lackOfEngine(const QString& why);
bool tellOfLackOfEngine(const std::vector<QString>& reasons);

/// The failure when nobody can hear the narration any more.
QString lostNarration();
bool tellOfLostNarration(const std::vector<QString>& reasons);

/// The failures among the reasons, without the prefix.
std::vector<QString> in(const std::vector<QString>& reasons);

/// Why the transcription rests, in words for the user; without an error, some of it has failed.
QString reasonForPause(const std::exception_ptr& error);

}  // namespace TranscriptionFailures
