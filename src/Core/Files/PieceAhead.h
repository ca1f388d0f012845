#pragma once

#include <QtGlobal>

#include <atomic>
#include <span>
#include <thread>

class InputFile;

/// Reads the next piece of a large file in a thread of its own, while its user works on the one before.
///
/// On a busy computer that thread may get no processor in time. Then the user reads the piece and loses nothing.
class PieceAhead {
  public:
    explicit PieceAhead(const InputFile& file) : file_(file), thread_([this] { help(); }) {}
    PieceAhead(const PieceAhead&) = delete;
    PieceAhead& operator=(const PieceAhead&) = delete;
    ~PieceAhead();

    /// The buffer must stay until `finish`, or until this object is gone.
    void begin(qint64 offset, std::span<char> buffer);
    /// Returns the number of bytes, as InputFile::readAt does, and throws the same. Once for each `begin`.
    qint64 finish();

  private:
    enum class State { idle, wanted, reading, read, ended };

    void help();
    qint64 readNow() const;

    const InputFile& file_;
    qint64 offset_ = 0;
    std::span<char> buffer_;
    qint64 count_ = 0;  ///< negative after a failure
    std::atomic<State> state_ = State::idle;
    std::jthread thread_;
};
