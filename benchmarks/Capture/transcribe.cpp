// transcribe prepare|ours|theirs: a narration becomes text with the model in the current folder.
#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"
#include "Core/Async/Background.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"

#include <QDir>

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace {

const QString sound = QStringLiteral("narration.m4a");
const QString modelName = QStringLiteral("model.bin");
const QString samplesName = QStringLiteral("window%1");

/// A narration of somewhat more than a minute, and the samples that whisper.cpp gets of it.
void prepare() {
    AudioFileWriter file(sound, 48'000, 1);
    std::vector<float> noise(65 * 48'000);
    std::ranges::generate(noise, [random = std::minstd_rand()]() mutable {
        return std::uniform_real_distribution<float>(-0.1F, 0.1F)(random);
    });
    file.write(noise);
    file.finish();
    sealAudioFile(sound);

    const SealedAudioFileReader reader(sound);
    for (const auto& chunk : FileTranscriptionChunk::plan(reader.durationMs(), {})) {
        const std::vector<float> samples = reader.samples(chunk, {});
        const QByteArrayView bytes(reinterpret_cast<const char*>(samples.data()), std::ssize(samples) * 4);
        Files::write(samplesName.arg(chunk.index), bytes, Storage::temporary);
    }
}

/// From the sound file to the finished transcript.
Async<> transcribe(QString program) {
    const RuntimeAssetLocations locations;
    const SpeechModel model{.fileName = modelName,
                            .byteCount = InputFile(modelName).size(),
                            .sha256 = QString::fromLatin1(InputFile(QStringLiteral("model.sha256")).readAll(64))};
    BundledSpeechAssets assets(locations, QDir::currentPath(), model);
    WhisperCppTranscriptionEngine engine(assets, {}, {.program = program});
    const FileTranscriptionOutcome outcome = co_await engine.transcribeFile(
        {.sessionID = QUuid::createUuid(), .audioPath = sound, .checkpointPath = QStringLiteral("checkpoint.json")},
        [](const FileTranscriptionProgress&) {});
    QCoreApplication::exit(outcome.segments.empty() || !outcome.gaps.empty());
}

/// Only whisper.cpp's own work.
void recognize(const QString& program) {
    const auto deadline = SpeechProcess::deadlineIn(1h);
    SpeechProcess process(program, {modelName}, deadline, {});
    for (int window = 0; Files::exists(samplesName.arg(window)); ++window) {
        const QByteArray bytes = InputFile(samplesName.arg(window)).readAll(1 << 30);
        const std::span samples(reinterpret_cast<const float*>(bytes.constData()), std::size_t(bytes.size()) / 4);
        process.recognize(samples, "auto", deadline, {});
    }
}

}  // namespace

int main(int count, char** arguments) {
    QCoreApplication application(count, arguments);
    const QByteArray work = arguments[1];
    const QString program = QCoreApplication::applicationDirPath() + QStringLiteral("/../bin/brivanta-whisper");
    if (work == "prepare") prepare();
    if (work == "theirs") recognize(program);
    if (work != "ours") return 0;
    AsyncScope scope;
    scope.start(transcribe(program));
    return endBackgroundWork(QCoreApplication::exec());
}
