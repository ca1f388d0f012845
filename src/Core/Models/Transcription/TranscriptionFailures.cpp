#include "Core/Models/Transcription/TranscriptionFailures.h"

#include <algorithm>

namespace {

const QString prefix = QStringLiteral("file-transcription: ");

}  // namespace

QString TranscriptionFailures::reason(const QString& failure) { return prefix + failure; }

bool TranscriptionFailures::isOne(const QString& reason) { return reason.startsWith(prefix); }

QString TranscriptionFailures::uncertainTranscript() {
    return QStringLiteral(
        "Large parts of the transcript are uncertain, and no better speech engine can be had. The transcript is kept "
        "as it is.");
}

bool TranscriptionFailures::tellOfUncertainTranscript(const std::vector<QString>& reasons) {
    return std::ranges::find(reasons, reason(uncertainTranscript())) != reasons.end();
}

QString TranscriptionFailures::lostNarration() {
    return QStringLiteral("The sound file of the narration is missing or damaged.");
}

bool TranscriptionFailures::tellOfLostNarration(const std::vector<QString>& reasons) {
    return std::ranges::find(reasons, reason(lostNarration())) != reasons.end();
}

std::vector<QString> TranscriptionFailures::in(const std::vector<QString>& reasons) {
    std::vector<QString> failures;
    for (const QString& reason : reasons) {
        if (isOne(reason)) failures.push_back(reason.sliced(prefix.size()));
    }
    return failures;
}
