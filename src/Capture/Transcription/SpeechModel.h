#pragma once

#include <QString>

/// The one speech model that the application accepts. What is downloaded, what a user puts in place by hand and what
/// transcribes a recording are all held against these values.
struct SpeechModel {
    QString fileName = QStringLiteral("ggml-large-v3-turbo-q5_0.bin");
    qint64 byteCount = 574'041'195;
    QString sha256 = QStringLiteral("394221709cd5ad1f40c46e6031ca61bce88931e6e088c188294c6d5a55ffa7e2");
    QString engineIdentifier = QStringLiteral("whisper.cpp-large-v3-turbo-q5_0");  ///< of the engine that loads it
};
