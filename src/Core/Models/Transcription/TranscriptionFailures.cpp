#include "Core/Models/Transcription/TranscriptionFailures.h"

#include "Core/Error.h"
#include "Core/ErrorReport.h"
#include "Core/Text/AppText.h"

#include <algorithm>

namespace {

const QString prefix = QStringLiteral("file-transcription: ");
const QString withoutEngine = QStringLiteral(" The original recording is retained without a transcript.");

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

QString TranscriptionFailures::lackOfEngine(const QString& why) { return why + withoutEngine; }

bool TranscriptionFailures::tellOfLackOfEngine(const std::vector<QString>& reasons) {
    return std::ranges::any_of(reasons,
                               [](const QString& reason) { return isOne(reason) && reason.endsWith(withoutEngine); });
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

QString TranscriptionFailures::reasonForPause(const std::exception_ptr& error) {
    if (!error) {
        return AppText::bilingual(
            u"部分录音尚未转写完成。可以重试，或保留现有材料继续；原录音不会丢失。",
            u"Some audio could not be transcribed. Retry, or continue with the existing material. The original "
            u"recording is preserved.");
    }
    if (!isCancellation(error)) return messageOf(error);
    return AppText::bilingual(u"已暂停，进度和原录音已保留。",
                              u"Paused. Progress and the original audio are preserved.");
}
