#include "Capture/Transcription/BundledSpeechAssetError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(BundledSpeechAssetError::Kind kind) {
    using enum BundledSpeechAssetError::Kind;
    switch (kind) {
        case modelSizeMismatch:
            break;
        case modelMissing:
            return AppText::bilingual(
                u"应用的资源文件夹中没有离线语音模型。",
                u"The bundled offline speech model is missing from the application Resources folder.");
        case modelNotRegularFile:
            return AppText::bilingual(u"离线语音模型必须是普通文件。",
                                      u"The bundled offline speech model must be a regular file.");
        case modelUnreadable:
            return AppText::bilingual(u"无法安全读取离线语音模型。",
                                      u"The bundled offline speech model could not be read safely.");
        case modelHashMismatch:
            return AppText::bilingual(u"离线语音模型未通过 SHA-256 完整性校验。",
                                      u"The bundled offline speech model failed its SHA-256 integrity check.");
        case modelChangedDuringValidation:
            return AppText::bilingual(u"离线语音模型在校验过程中发生了变化。",
                                      u"The bundled offline speech model changed while it was being verified.");
    }
    return {};
}

}  // namespace

BundledSpeechAssetError::BundledSpeechAssetError(Kind kind) : BundledSpeechAssetError(kind, textOf(kind)) {}

BundledSpeechAssetError BundledSpeechAssetError::sizeMismatch(qint64 expected, qint64 actual) {
    return {
        Kind::modelSizeMismatch,
        AppText::bilingual(u"离线语音模型的大小不符（应为 %1 字节，实际为 %2 字节）。",
                           u"The bundled offline speech model has an unexpected size (expected %1 bytes, found %2).",
                           {expected, actual})};
}
