#pragma once

#include <QString>

#include <concepts>
#include <exception>

/// The root of every failure in the application.
///
/// The message is the text a person may be shown; it is written where the error arises, in the language of
/// the interface. Subjects derive their own types, so that callers can tell failures apart without reading texts.
class Error : public std::exception {
  public:
    explicit Error(QString message) : message_(std::move(message)), utf8_(message_.toUtf8()) {}

    const QString& message() const noexcept { return message_; }
    const char* what() const noexcept override { return utf8_.constData(); }
    /// What the log may say besides the type: numbers and words of our own, never a name, a text or a key.
    virtual QString logDetail() const { return {}; }

  protected:
    Error(QString message, const QString& what) : message_(std::move(message)), utf8_(what.toUtf8()) {}

  private:
    QString message_;
    QByteArray utf8_;
};

/// One whose detail helps only developers, such as what the display server has answered: `what` tells it. People read
/// that something has failed, what becomes of their work, and what they can do.
class InternalError : public Error {
  public:
    explicit InternalError(const QString& detail);

    QString detail() const { return QString::fromUtf8(what()); }
    /// Types whose details may quote what is not ours say less.
    QString logDetail() const override { return detail(); }
};

/// Work ended because somebody asked it to; never shown as a failure.
class CancelledError final : public Error {
  public:
    CancelledError() : Error(QStringLiteral("The operation was cancelled.")) {}
};

/// What people read of any caught exception, for the edges that report it.
QString messageOf(const std::exception_ptr& error);

/// Runs clean-up whose own failure must not hide the reason for it.
template <std::invocable Work>
void ignoringErrors(Work work) noexcept {
    try {
        work();
    } catch (...) {  // NOLINT(bugprone-empty-catch)
    }
}
