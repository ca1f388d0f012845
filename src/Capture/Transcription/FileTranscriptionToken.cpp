#include "Capture/Transcription/FileTranscriptionToken.h"

#include "Core/Json/JsonRecord.h"

void FileTranscriptionToken::describe(JsonMembers& json) {
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    std::vector<quint8> bytes(utf8.begin(), utf8.end());
    json.member("utf8", bytes);
    if (json.isReading()) utf8 = QByteArray(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    json.member("segmentIndex", segmentIndex);
    json.member("confidence", confidence);
}
