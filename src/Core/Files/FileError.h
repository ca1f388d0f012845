#pragma once

#include "Core/Error.h"

#include <exception>

/// A file or folder that could not be used, with the reason in words that a person understands.
class FileError final : public Error {
  public:
    enum class Kind {
        missing,
        exists,    ///< something already has the name that was to be new
        unsafe,    ///< a link, folder, pipe or device where a plain file or folder must be
        tooLarge,  ///< more bytes than the caller accepts
        system,    ///< anything else; code() tells it apart
    };
    enum class Task { read, write, move, remove };

    /// A refusal of our own.
    FileError(Task task, const QString& path, Kind kind);
    /// What the system answered, usually `errno`.
    FileError(Task task, const QString& path, int code);

    Kind kind() const { return kind_; }
    /// The system's error number, or 0 for a refusal of our own.
    int code() const { return code_; }
    const QString& path() const { return path_; }
    QString logDetail() const override;

    /// The message with a name that the user knows in place of the file's.
    QString messageAbout(const QString& title) const;
    /// The same with words that are no name, such as "The recording".
    QString messageWith(const QString& thing) const;

  private:
    Task task_;
    Kind kind_;
    int code_;
    QString path_;
};

/// Whether there was no room for what had to be written.
bool lacksRoom(const std::exception_ptr& error);

/// The text of any failure in dealing with the thing of that title, whose files have names that say nothing to the
/// user.
QString messageAbout(const QString& title, const std::exception_ptr& error);
/// The same for a recording that has no name yet, and for a part of it that is told in words.
QString messageAboutRecording(const std::exception_ptr& error);
QString messageAboutPart(const QString& part, const std::exception_ptr& error);
