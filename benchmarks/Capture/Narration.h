#pragma once

#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"
#include "Core/Async/Background.h"
#include "Core/Files/InputFile.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"

#include <QDir>

#include <algorithm>
#include <random>

/// A narration that becomes text with the model in the current folder, whose SHA-256 lies beside it.
namespace Narration {

inline constexpr int sampleRate = 48'000;
inline const QString modelName = QStringLiteral("model.bin");

inline std::vector<float> noise(int seconds) {
    std::vector<float> samples(static_cast<std::size_t>(seconds) * sampleRate);
    std::ranges::generate(samples, [random = std::minstd_rand()]() mutable {
        return std::uniform_real_distribution<float>(-0.1F, 0.1F)(random);
    });
    return samples;
}

inline void write(const QString& path, std::span<const float> samples) {
    AudioFileWriter file(path, sampleRate, 1);
    file.write(samples);
    file.finish();
    sealAudioFile(path);
}

inline Async<> transcribeAndExit(QString path) {
    const RuntimeAssetLocations locations;
    const SpeechModel model{.fileName = modelName,
                            .byteCount = InputFile(modelName).size(),
                            .sha256 = QString::fromLatin1(InputFile(QStringLiteral("model.sha256")).readAll(64))};
    BundledSpeechAssets assets(locations, QDir::currentPath(), model);
    WhisperCppTranscriptionEngine engine(assets, {});
    const FileTranscriptionOutcome outcome = co_await engine.transcribeFile(
        {.sessionID = QUuid::createUuid(), .audioPath = path, .checkpointPath = QStringLiteral("checkpoint.json")},
        [](const FileTranscriptionProgress&) {});
    QCoreApplication::exit(outcome.segments.empty() || !outcome.gaps.empty());
}

/// From the sound file to the finished transcript. The result is for `main`.
inline int transcribe(const QString& path) {
    AsyncScope scope;
    scope.start(transcribeAndExit(path));
    return endBackgroundWork(QCoreApplication::exec());
}

}  // namespace Narration
