#pragma once

#include "Core/Files/FileStatus.h"

#include <QUuid>

#include <functional>
#include <memory>

/// The right to read a file outside the application's own folders, for as long as somebody holds this object.
class TaskBundleExportAccessLease {
  public:
    /// `endAccess` gives the right back. It is empty where none had to be asked for, as for ordinary files here.
    explicit TaskBundleExportAccessLease(std::function<void()> endAccess = {}) : endAccess_(std::move(endAccess)) {}
    ~TaskBundleExportAccessLease() {
        if (didStart()) endAccess_();
    }
    Q_DISABLE_COPY_MOVE(TaskBundleExportAccessLease)

    bool didStart() const { return static_cast<bool>(endAccess_); }

  private:
    std::function<void()> endAccess_;
};

/// A copy of a task's ZIP outside the library, where an agent may read it, and what both files were when it was made.
struct VantleExportedArchive {
    QString sourcePath;  ///< in the library
    QString exportPath;
    QUuid bundleID;
    QString archiveSHA256;
    FileIdentity sourceIdentity;
    FileIdentity exportIdentity;
    std::shared_ptr<const TaskBundleExportAccessLease> accessLease;

    /// True while both files are the ones they were. Replacing, rewriting or touching either ends it for good.
    bool identitiesMatch() const;

    /// The lease does not count.
    bool operator==(const VantleExportedArchive& other) const;
};
