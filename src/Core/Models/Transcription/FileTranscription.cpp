#include "Core/Models/Transcription/FileTranscription.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

namespace {

QString textOf(FileTranscriptionError::Kind kind) {
    using enum FileTranscriptionError::Kind;
    switch (kind) {
        case unsupportedEngine:
            return AppText::bilingual(u"此语音引擎不支持转写已保存的录音。",
                                      u"This speech engine does not support sealed-file transcription.");
        case invalidInput:
            return AppText::bilingual(
                u"原始录音缺失、为空或不是普通音频文件。原始材料已保留。",
                u"The sealed original recording is missing, empty, or not a regular audio file. The original "
                u"materials are retained.");
        case audioConversion:
            return AppText::bilingual(
                u"有一段录音无法解码，未能离线转写。原始录音已保留。",
                u"A recording segment could not be decoded for offline transcription. The original recording is "
                u"retained.");
        case invalidCheckpoint:
            return AppText::bilingual(u"已保存的转写进度无效，未被覆盖。",
                                      u"The saved transcription checkpoint is invalid; it was not overwritten.");
        case checkpointMismatch:
            return AppText::bilingual(
                u"录音、语音模型或转写设置已变化。已保存的转写未被沿用，也未被覆盖。",
                u"The recording, speech model, or transcription settings changed. The saved transcript was not reused "
                u"or overwritten.");
        case alreadyRunning:
            return AppText::bilingual(u"这段录音正在转写。", u"This recording is already being transcribed.");
    }
    return {};
}

}  // namespace

void FileTranscriptionGap::describe(JsonMembers& json) {
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("message", message);
}

FileTranscriptionError::FileTranscriptionError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
