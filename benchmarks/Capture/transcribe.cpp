// transcribe prepare|ours|theirs: a narration becomes text with the model in the current folder.
#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Core/Files/OutputFile.h"
#include "Narration.h"

using namespace std::chrono_literals;

namespace {

const QString sound = QStringLiteral("narration.m4a");
const QString samplesName = QStringLiteral("window%1");

/// A narration of somewhat more than a minute, and the samples that whisper.cpp gets of it.
void prepare() {
    Narration::write(sound, Narration::noise(65));
    const SealedAudioFileReader reader(sound);
    for (const auto& chunk : FileTranscriptionChunk::plan(reader.durationMs(), {})) {
        const std::vector<float> samples = reader.samples(chunk, {});
        const QByteArrayView bytes(reinterpret_cast<const char*>(samples.data()), std::ssize(samples) * 4);
        Files::write(samplesName.arg(chunk.index), bytes, Storage::temporary);
    }
}

/// Only whisper.cpp's own work.
void recognize() {
    const auto deadline = SpeechProcess::deadlineIn(1h);
    SpeechProcess process(helperProgram(u"brivanta-whisper"), {Narration::modelName}, deadline, {});
    for (int window = 0; Files::exists(samplesName.arg(window)); ++window) {
        const QByteArray bytes = InputFile(samplesName.arg(window)).readAll(1 << 30);
        const std::span samples(reinterpret_cast<const float*>(bytes.constData()), std::size_t(bytes.size()) / 4);
        process.recognize(samples, "auto", deadline, {});
    }
}

}  // namespace

int main(int count, char** arguments) {
    const QCoreApplication application(count, arguments);
    const QByteArray work = arguments[1];
    if (work == "prepare") prepare();
    if (work == "theirs") recognize();
    return work == "ours" ? Narration::transcribe(sound) : 0;
}
