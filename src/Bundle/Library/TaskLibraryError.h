#pragma once

#include "Core/Error.h"

#include <QUuid>

/// The task library refuses something. Nothing in it was changed by the refusal.
class TaskLibraryError final : public Error {
  public:
    enum class Kind {
        taskNotFound,
        bundleMissing,
        unsafeLibraryEntry,
        invalidLayoutMove,
        pasteboardRejected,
        archiveChangedAfterValidation,
        vantleClipboardAuthorizationExpired,
        revisionStagingMustBeOutsideLibrary,
        libraryAbsent,
    };

    static TaskLibraryError taskNotFound(const QUuid& id);
    static TaskLibraryError bundleMissing(const QString& path);
    /// Something in the library folder is a link, a folder or not what its name says.
    static TaskLibraryError unsafeLibraryEntry(const QString& pathOrName);
    static TaskLibraryError invalidLayoutMove(const QString& reason);
    static TaskLibraryError pasteboardRejected();
    static TaskLibraryError archiveChangedAfterValidation();
    static TaskLibraryError vantleClipboardAuthorizationExpired();
    static TaskLibraryError revisionStagingMustBeOutsideLibrary();
    /// The library has had tasks, and now there is no trace of it: its disk is not connected.
    static TaskLibraryError libraryAbsent(const QString& folder);

    Kind kind() const { return kind_; }
    static bool isLibraryAbsent(const std::exception_ptr& error);

  private:
    TaskLibraryError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
