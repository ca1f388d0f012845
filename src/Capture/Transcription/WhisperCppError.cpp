#include "Capture/Transcription/WhisperCppError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(WhisperCppError::Kind kind) {
    using enum WhisperCppError::Kind;
    switch (kind) {
        case inferenceFailed:
            return QStringLiteral("Bundled offline transcription failed with code %1.");
        case notPrepared:
            return QStringLiteral("The bundled offline transcription engine was not prepared.");
        case alreadyStarted:
            return QStringLiteral("The bundled offline transcription engine is already running.");
        case noPCMSamples:
            return QStringLiteral(
                "No microphone PCM samples reached bundled offline transcription; the original recording is retained "
                "but the transcript may be incomplete.");
        case sampleLimitExceeded:
            return QStringLiteral(
                "The bounded compatibility transcription input reached capacity; the original recording is retained.");
        case unableToInitializeModel:
            return AppText::bilingual(u"无法加载离线语音模型。",
                                      u"The bundled offline speech model could not be initialized.");
        case audioConversionFailed:
            return QStringLiteral("Microphone audio conversion failed.");
        case inferenceAlreadyRunning:
            return QStringLiteral("Bundled offline transcription is already processing another batch.");
        case inferenceTimedOut:
            return QStringLiteral(
                "This offline transcription segment exceeded its time limit; the original recording is retained.");
    }
    return {};
}

}  // namespace

WhisperCppError::WhisperCppError(Kind kind) : WhisperCppError(kind, textOf(kind)) {}

WhisperCppError WhisperCppError::inferenceFailed(int code) {
    return {Kind::inferenceFailed, textOf(Kind::inferenceFailed).arg(code)};
}
