#pragma once

#include "Core/Error.h"
#include "Core/Files/FileDescriptor.h"

#include <QByteArray>
#include <QStringList>

#include <chrono>
#include <memory>
#include <span>
#include <stop_token>

/// Times are milliseconds from the first sample.
struct RecognizedPiece {
    qint64 startMs = 0;  ///< negative when the recogniser has no time for it
    qint64 endMs = 0;
    double confidence = -1;  ///< from 0 to 1; negative when the recogniser has none
    QByteArray utf8;         ///< with the blanks that belong to it; may be a part of a word or of a character
};
struct RecognizedPhrase {
    qint64 startMs = 0;
    qint64 endMs = 0;
    bool isFinal = true;  ///< false while the recogniser may still change it
    QList<RecognizedPiece> pieces;
};

class SpeechProcessError final : public Error {
  public:
    enum class Kind { timedOut, failed };

    explicit SpeechProcessError(Kind kind, int code = 0);

    Kind kind() const { return kind_; }
    /// The reason that the program gave, or how it ended: its exit status, or 128 and the signal that ended it.
    int code() const { return code_; }
    QString logDetail() const override { return QString::number(code_); }
    /// A crash, or the system needed its memory: the program gave no reason.
    bool wasKilled() const;

  private:
    Kind kind_;
    int code_;
};

/// A program that recognises speech, with its model, in a process of its own. So a crash is one failed request, and
/// work of minutes can be ended at any moment.
///
/// The functions block: they are for a background thread, one at a time. They throw SpeechProcessError, and
/// CancelledError after a stop. Then nothing more can be asked of this process; start another one.
class SpeechProcess {
  public:
    using Deadline = std::chrono::steady_clock::time_point;
    static Deadline deadlineIn(std::chrono::nanoseconds timeLimit);

    /// Waits until the program has loaded its model, which the first argument names.
    SpeechProcess(const QString& program, const QStringList& arguments, Deadline deadline, const std::stop_token& stop);

    /// The samples are 16 kHz mono. The language is one such as "en", or "auto"; some programs know only one.
    QList<RecognizedPhrase> recognize(std::span<const float> samples, const QByteArray& language, Deadline deadline,
                                      const std::stop_token& stop);

  private:
    /// Ends with its owner.
    class Child {
      public:
        Child(const QString& program, const QStringList& arguments, FileDescriptor socket);
        Child(const Child&) = delete;
        Child& operator=(const Child&) = delete;
        ~Child();

        /// Waits for the end, which must be near, and tells how it was.
        int status();

      private:
        pid_t id_ = 0;
    };

    QByteArray converse(std::initializer_list<QByteArrayView> questions, Deadline deadline,
                        const std::stop_token& stop);

    FileDescriptor socket_;
    std::unique_ptr<Child> child_;
};
