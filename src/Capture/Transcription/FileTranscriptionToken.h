#pragma once

#include <QByteArray>

#include <optional>

class JsonMembers;

/// The smallest piece of text that a speech engine recognises: a word or a part of one. Its times are milliseconds from
/// the start of the window in which it was heard.
struct FileTranscriptionToken {
    qint64 startMs = 0;
    qint64 endMs = 0;
    QByteArray utf8;          ///< whole characters, with the blanks that belong to the text
    qint64 segmentIndex = 0;  ///< the engine's own division of the window into phrases, from 0
    std::optional<double> confidence;

    bool operator==(const FileTranscriptionToken&) const = default;
    void describe(JsonMembers& json);
};
