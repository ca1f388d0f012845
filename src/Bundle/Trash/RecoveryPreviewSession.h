#pragma once

#include "Bundle/Trash/RecoveryManifest.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/StopCheck.h"

#include <memory>

/// A copy of one file of a trash entry, or of a medium inside its work bundle.
struct RecoveryPreviewItem {
    enum class Kind { image, audio, screenshot, archive, file };

    QString id;  ///< unique in its session
    QString title;
    QString path;
    Kind kind{};

    bool operator==(const RecoveryPreviewItem&) const = default;
};

/// Read-only copies of what a trash entry holds, to be looked at and listened to. They go away with this object, which
/// the store hands out as a shared pointer; removing them takes a thread of its own.
class RecoveryPreviewSession {
  public:
    /// Copies the files of an entry. Throws FileError and what `check` throws.
    RecoveryPreviewSession(const RecoveryManifest& manifest, const QString& entryFolder, const QString& temporaryFolder,
                           const StopCheck& check);
    RecoveryPreviewSession(const RecoveryPreviewSession&) = delete;
    RecoveryPreviewSession& operator=(const RecoveryPreviewSession&) = delete;
    ~RecoveryPreviewSession();

    /// Adds the screenshots and sound recordings of a work bundle among the files. When it can't be read, there is a
    /// warning instead. Throws only CancelledError.
    void addMedia(const QString& temporaryFolder, const StopCheck& check);

    const QString& directory() const { return folder_->path(); }
    const std::vector<RecoveryPreviewItem>& items() const { return items_; }
    const std::optional<QString>& warning() const { return warning_; }

  private:
    std::shared_ptr<ScratchFolder> folder_;
    std::vector<RecoveryPreviewItem> items_;
    std::optional<QString> warning_;
};
