#pragma once

#include "Capture/Transcription/SpeechModel.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <algorithm>
#include <gtest/gtest.h>
#include <random>

/// Makes a small real model that says the same whatever it hears, once in every half minute: within three seconds
/// "Hello brave world." and "This is a test.", unless other phrases are given (see make-speech-model.py).
inline SpeechModel makeSpeechModel(const TemporaryFolder& folder, const QStringList& phrases = {}) {
    SpeechModel model{.fileName = QStringLiteral("model.bin")};
    const QString path = folder.path(model.fileName);
    EXPECT_EQ(QProcess::execute(QStringLiteral(MAKE_SPEECH_MODEL), QStringList(path) + phrases), 0);
    model.byteCount = QFileInfo(path).size();
    model.sha256 = VantleFileHash::hexDigest(path);
    return model;
}

/// One channel of sound in which there is something to hear all the time.
inline std::vector<float> noise(double seconds, int sampleRate = 16'000) {
    std::vector<float> samples(static_cast<std::size_t>(seconds * sampleRate));
    std::ranges::generate(samples, [random = std::minstd_rand()]() mutable {
        return std::uniform_real_distribution<float>(-0.1F, 0.1F)(random);
    });
    return samples;
}
