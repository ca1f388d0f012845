#include "Capture/Transcription/FileTranscriptionInputIdentity.h"

#include "Core/Files/FileError.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Transcription/FileTranscription.h"

namespace {

InputFile open(const QString& path) {
    try {
        return path;
    } catch (const FileError&) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::invalidInput);
    }
}

}  // namespace

FileTranscriptionInputIdentity FileTranscriptionInputIdentity::read(const QString& path, const StopCheck& check) {
    const InputFile file = open(path);
    const FileTranscriptionInputIdentity identity{.byteCount = file.size(),
                                                  .sha256 = VantleFileHash::hexDigest(file, check)};
    if (file.size() == 0 || !file.isUnchanged()) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::invalidInput);
    }
    return identity;
}

void FileTranscriptionInputIdentity::describe(JsonMembers& json) {
    json.member("byteCount", byteCount);
    json.member("sha256", sha256);
}
