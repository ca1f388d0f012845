#pragma once

#include "Capture/Transcription/FileTranscriptionChunk.h"

/// What an engine has heard in one window, and which of it the transcript keeps: at first all that lies in the core of
/// the window. Times are milliseconds from the start of the recording.
class HeardWindow {
  public:
    /// Tokens by their place in the window, ascending.
    using Places = std::vector<std::size_t>;

    explicit HeardWindow(FileTranscriptionChunkResult result);

    const FileTranscriptionChunk& chunk() const { return result_.chunk; }
    const std::vector<FileTranscriptionToken>& tokens() const { return result_.tokens; }
    qint64 startMs(std::size_t place) const { return chunk().windowStartMs + tokens()[place].startMs; }
    qint64 endMs(std::size_t place) const { return chunk().windowStartMs + tokens()[place].endMs; }
    qint64 middleMs(std::size_t place) const;

    bool isKept(std::size_t place) const { return kept_[place]; }
    void keep(std::size_t place, bool isKept) { kept_[place] = isKept; }
    void keep(const Places& places, bool isKept);

    /// The bytes of these tokens one after another: only together do they surely hold whole characters.
    QByteArray utf8(const Places& places) const;
    /// All tokens of the engine's phrases to which these belong.
    Places wholePhrases(const Places& places) const;

  private:
    FileTranscriptionChunkResult result_;
    std::vector<bool> kept_;
};
