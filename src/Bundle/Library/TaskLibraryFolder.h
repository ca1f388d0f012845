#pragma once

#include "Bundle/Library/StagedArchive.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Core/Files/OutputFile.h"
#include "Core/Models/Library/VantleTaskRecord.h"

/// The files of the task library: their names, which of them can be trusted, and how they are read and written.
///
/// For each task there are its ZIP and its sidecar, a file with its record. An index repeats all records, and the
/// layout holds the user's order. A task exists when its ZIP does; everything else can be made again from what is left.
///
/// Only regular files directly in the folder count. Reading takes anything else, and anything damaged, as absent;
/// writing refuses to touch it with TaskLibraryError, `unsafeLibraryEntry`. Every file is old or new at any moment,
/// never half. Writing belongs to the interface thread; it never takes longer for a larger ZIP.
class TaskLibraryFolder {
  public:
    explicit TaskLibraryFolder(const QString& rootDirectory);

    const QString& rootDirectory() const { return rootDirectory_; }
    /// False when nothing tells that this has ever been a library.
    bool isLibrary() const;
    /// Does with an empty file what every new task needs. Throws FileError when the disk can't do that.
    void tryOut() const;
    /// The tasks that have a sidecar. The application removes it with its task: when only the ZIP is missing, another
    /// program has taken it away and may bring it back.
    std::set<QUuid> recordedTasks() const;

    QString archivePath(const QUuid& id) const;
    QString sidecarPath(const QUuid& id) const;
    static QString sidecarName(const QUuid& id);

    bool isSafeRegularLibraryFile(const QString& path) const;
    /// Where a record's ZIP must be; nothing when the record names another file.
    std::optional<QString> canonicalBundlePath(const VantleTaskRecord& record) const;
    /// The same, and only when the ZIP is there.
    std::optional<QString> validatedExistingBundlePath(const VantleTaskRecord& record) const;

    // Each gives nothing when the file is missing or damaged, or holds another task than its name says. It throws
    // FileError when the disk can't be read: the file may be fine, and should not be replaced.
    std::optional<std::vector<VantleTaskRecord>> loadIndex() const;
    std::optional<VantleTaskRecord> loadSidecar(const QUuid& id) const;
    std::optional<TaskLibraryLayout> loadLayout() const;

    /// `temporary` for many that can be made again: the disk takes its time for each of the others.
    void writeSidecar(const VantleTaskRecord& record, Storage storage = Storage::lasting) const;
    /// Each puts a file aside that can't be read and may still hold something, if there is one and none was put there
    /// before. That of a task goes with its sidecar.
    void keepDamagedIndex() const;
    void keepDamagedSidecar(const QUuid& id) const;
    /// Nothing there is no failure.
    void removeSidecar(const QUuid& id) const;
    void persistIndex(std::vector<VantleTaskRecord> records) const;
    void persistLayout(const TaskLibraryLayout& layout) const;

    /// Puts a new task's ZIP and sidecar in their places, and its record into the index beside `currentRecords`: all of
    /// them or, when it throws, none. A process killed on the way leaves the library without the task or with all of
    /// it. Throws FileError, `exists`, when either name is taken.
    void commitDerivedRecordTransaction(const VantleTaskRecord& record, StagedArchive& archive,
                                        const std::vector<VantleTaskRecord>& currentRecords) const;

  private:
    void refuseUnsafe(const QString& path) const;
    void write(const QString& path, const QByteArray& content, Storage storage = Storage::lasting) const;

    QString rootDirectory_;
    QString indexPath_;
    QString layoutPath_;
};
