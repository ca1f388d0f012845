#pragma once

#include "Core/Files/ProcessFolder.h"

/// Where the application keeps its files: "Orvel Rududizir" in the user's data folder ($XDG_DATA_HOME).
///
/// Made once at the start and passed on. All folders are free of links, so that the stores can refuse every link they
/// meet, and still work where the user has put a folder, or one above it, on another disk behind a link. A link that
/// leads nowhere stays as it is, and is refused. Only the data folder and the temporary one are made here; the others
/// belong to their stores.
class ApplicationFolders {
  public:
    /// Throws FileError when the data folder can't be made, or belongs to another user.
    ApplicationFolders();

    const QString& data() const { return data_; }
    const QString& captures() const { return captures_; }
    const QString& taskLibrary() const { return taskLibrary_; }
    const QString& unsavedChanges() const { return unsavedChanges_; }
    const QString& packagingRecovery() const { return packagingRecovery_; }
    const QString& recoveryTrash() const { return recoveryTrash_; }
    const QString& runtimeAssets() const { return runtimeAssets_; }
    QString settingsFile() const { return data_ + QStringLiteral("/settings.json"); }
    /// What the task library has written itself. Not in its folder, into which users put what others give them.
    QString writtenArchives() const { return data_ + QStringLiteral("/written-bundles.json"); }
    /// Where a user may put the speech model by hand.
    QString speechModel() const { return data_ + QStringLiteral("/Speech Model"); }

    /// For all temporary work: private, on the disk that holds the data, and gone when the process ends.
    const QString& temporary() const { return temporary_.path(); }

  private:
    /// A folder in the data folder, wherever that leads.
    QString place(const QString& name) const;

    QString data_;
    QString captures_ = place(QStringLiteral("Captures"));
    QString taskLibrary_ = place(QStringLiteral("Task Library"));
    QString unsavedChanges_ = place(QStringLiteral("Unsaved Changes"));
    QString packagingRecovery_ = place(QStringLiteral("Packaging Recovery"));
    QString recoveryTrash_ = place(QStringLiteral("Recovery Trash"));
    QString runtimeAssets_ = place(QStringLiteral("Runtime Assets"));
    ProcessFolder temporary_;
};
