#pragma once

#include "Core/Files/ProcessFolder.h"

/// Where the application keeps its files: "Orvel Rududizir" in the user's data folder ($XDG_DATA_HOME).
///
/// Made once at the start and passed on. All paths are free of links, so that the stores can refuse every link they
/// meet and still work where the home folder itself lies behind one. Only the data folder and the temporary one are
/// made here; the others belong to their stores.
class ApplicationFolders {
  public:
    /// Throws FileError when the data folder can't be made, or belongs to another user.
    ApplicationFolders();

    const QString& data() const { return data_; }
    QString captures() const { return data_ + QStringLiteral("/Captures"); }
    QString taskLibrary() const { return data_ + QStringLiteral("/Task Library"); }
    QString unsavedChanges() const { return data_ + QStringLiteral("/Unsaved Changes"); }
    QString packagingRecovery() const { return data_ + QStringLiteral("/Packaging Recovery"); }
    QString recoveryTrash() const { return data_ + QStringLiteral("/Recovery Trash"); }
    QString settingsFile() const { return data_ + QStringLiteral("/settings.json"); }
    QString runtimeAssets() const { return data_ + QStringLiteral("/Runtime Assets"); }
    /// Where a user may put the speech model by hand.
    QString speechModel() const { return data_ + QStringLiteral("/Speech Model"); }

    /// For all temporary work: private, on the disk that holds the data, and gone when the process ends.
    const QString& temporary() const { return temporary_.path(); }

  private:
    QString data_;
    ProcessFolder temporary_;
};
