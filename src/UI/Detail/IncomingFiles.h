#pragma once

#include "UI/Detail/ImportedFiles.h"

/// Files that the user adds to a task and that are not in its draft yet: they are still being looked at, or a spoken
/// note is still being recorded. For the interface thread.
class IncomingFiles {
  public:
    using Arrival = std::function<void(const ImportedFiles& files)>;

    /// `folder` is the one in which the files of the task lie until they are saved.
    IncomingFiles(const Clock& clock, QString folder, Arrival arrival);

    /// Looks at the files, and copies those that can be used into the folder.
    void import(const QStringList& paths, VantleBundleSupplementKind kind);
    /// Looks at files that are there since an earlier visit.
    void takeUp(std::vector<UnsavedFile> files);
    /// None arrives any more.
    void endWork();
    void discard();

    /// Returns where the spoken note is recorded to. Throws a FileError.
    QString beginTake();
    /// Other programs play sound that may be in the note. False when that is known already.
    bool doubtTake() { return !std::exchange(isTakeDoubtful_, true); }
    /// Returns the note; nothing without a file.
    std::vector<UnsavedFile> endTake(const QString& path, std::optional<qint64> durationMs, bool isUnfinished);

    bool areThere() const { return isRecording() || numberBeingChecked() > 0; }
    bool isRecording() const { return !takePath_.isEmpty(); }
    int numberBeingChecked() const { return numberBeingImported_ + int(returning_.size()); }
    /// Those in the folder: what is to be taken up again if the process ends now.
    std::vector<UnsavedFile> unfinished() const;

  private:
    Async<> importUsable(QStringList paths, VantleBundleSupplementKind kind);
    Async<> checkReturning();
    UnsavedFile take(const QString& path) const;

    const Clock& clock_;
    const QString folder_;
    const Arrival arrival_;
    int numberBeingImported_ = 0;
    std::vector<UnsavedFile> returning_;  ///< taken up, but not looked at yet
    QString takePath_;                    ///< of the note that is being recorded
    bool isTakeDoubtful_ = false;
    AsyncScope checks_;
};
