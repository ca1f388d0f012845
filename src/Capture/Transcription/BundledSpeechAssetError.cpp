#include "Capture/Transcription/BundledSpeechAssetError.h"

namespace {

QString textOf(BundledSpeechAssetError::Kind kind) {
    using enum BundledSpeechAssetError::Kind;
    switch (kind) {
        case modelSizeMismatch:
            return QStringLiteral(
                "The bundled offline speech model has an unexpected size (expected %1 bytes, found %2).");
        case modelMissing:
            return QStringLiteral("The bundled offline speech model is missing from the application Resources folder.");
        case modelNotRegularFile:
            return QStringLiteral("The bundled offline speech model must be a regular file.");
        case modelUnreadable:
            return QStringLiteral("The bundled offline speech model could not be read safely.");
        case modelHashMismatch:
            return QStringLiteral("The bundled offline speech model failed its SHA-256 integrity check.");
        case modelChangedDuringValidation:
            return QStringLiteral("The bundled offline speech model changed while it was being verified.");
    }
    return {};
}

}  // namespace

BundledSpeechAssetError::BundledSpeechAssetError(Kind kind) : BundledSpeechAssetError(kind, textOf(kind)) {}

BundledSpeechAssetError BundledSpeechAssetError::sizeMismatch(qint64 expected, qint64 actual) {
    return {Kind::modelSizeMismatch, textOf(Kind::modelSizeMismatch).arg(expected).arg(actual)};
}
