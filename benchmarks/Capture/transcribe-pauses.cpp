// transcribe-pauses prepare|ours|theirs: phrases with long pauses become text, or the same phrases without any.
#include "Narration.h"

namespace {

const QString withPauses = QStringLiteral("pauses.m4a");
const QString withoutPauses = QStringLiteral("phrases.m4a");

/// Eight phrases in a minute, by someone whose microphone is mute in between.
void prepare() {
    const std::vector<float> phrase = Narration::noise(4);
    std::vector<float> phrases;
    std::vector<float> minute;
    for (int count = 0; count < 8; ++count) {
        phrases.insert(phrases.end(), phrase.begin(), phrase.end());
        minute.insert(minute.end(), phrase.begin(), phrase.end());
        minute.resize(minute.size() + Narration::sampleRate * 7 / 2);
    }
    Narration::write(withPauses, minute);
    Narration::write(withoutPauses, phrases);
}

}  // namespace

int main(int count, char** arguments) {
    const QCoreApplication application(count, arguments);
    const QByteArray work = arguments[1];
    if (work == "prepare") prepare();
    if (work == "ours") return Narration::transcribe(withPauses);
    return work == "theirs" ? Narration::transcribe(withoutPauses) : 0;
}
