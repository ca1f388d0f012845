#pragma once

#include "Core/StopCheck.h"

class JsonMembers;

/// Tells one recording from every other by its content.
struct FileTranscriptionInputIdentity {
    qint64 byteCount = 0;
    QString sha256;

    /// Reads the whole file. Throws FileTranscriptionError `invalidInput` for everything but a regular file with
    /// content that stays as it is meanwhile, and what `check` throws.
    static FileTranscriptionInputIdentity read(const QString& path, const StopCheck& check = {});

    bool operator==(const FileTranscriptionInputIdentity&) const = default;
    void describe(JsonMembers& json);
};
