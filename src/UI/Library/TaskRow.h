#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"
#include "Core/Models/Library/VantleTaskRecord.h"

#include <QObject>

/// What the task library shows of a background job: in the row of its task, or in one of its own.
struct BackgroundJobRow {
    Q_GADGET
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString phase MEMBER phase)
    Q_PROPERTY(QString errorMessage MEMBER errorMessage)
    Q_PROPERTY(QString keptUntil MEMBER keptUntil)
    Q_PROPERTY(bool isActive MEMBER isActive)
    Q_PROPERTY(bool isFailed MEMBER isFailed)
    Q_PROPERTY(bool canResume MEMBER canResume)
    Q_PROPERTY(bool isSelected MEMBER isSelected)

  public:
    static BackgroundJobRow of(const BackgroundWorkJob& job, bool hasResultInLibrary);

    QUuid id;
    QString title;
    QString phase;
    QString errorMessage;  ///< empty when there is none
    QString keptUntil;     ///< until when its recording can be used; empty when that is not limited
    bool isActive = false;
    bool isFailed = false;
    bool canResume = false;
    bool isSelected = false;  ///< its recording is shown beside the list

    bool operator==(const BackgroundJobRow&) const = default;
};

/// What the task library shows of a task.
struct TaskRow {
    Q_GADGET
    Q_PROPERTY(bool isTask READ isTask)  // as opposed to a BackgroundJobRow
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString details READ details)
    Q_PROPERTY(QString detailsToFit READ detailsToFit)
    Q_PROPERTY(bool needsName MEMBER needsName)
    Q_PROPERTY(bool isPinned MEMBER isPinned)
    Q_PROPERTY(bool isSelected MEMBER isSelected)
    Q_PROPERTY(bool hasUnreadResult MEMBER hasUnreadResult)
    Q_PROPERTY(bool hasJob MEMBER hasJob)
    Q_PROPERTY(BackgroundJobRow job MEMBER job)

  public:
    /// Without what depends on other things than the task.
    static TaskRow of(const VantleTaskRecord& task);
    /// Shows a name that the task does not have yet, and says so below it.
    void showNewName(const QString& name);
    /// "Version 2 · Dec 25, 2:38 PM · 3:07 · 12.4 MB", the first without its number: an edited task often has the name
    /// of the one it was made from. Made when it is seen, because dates take time to write.
    QString details() const;
    /// For a label, which leaves out the size and then the length where they have no room.
    QString detailsToFit() const;
    bool isTask() const { return true; }

    QUuid id;
    QString title;
    Date createdAt;
    qint64 durationMs = 0;
    qint64 byteSize = 0;
    qint64 version = 1;
    bool hasNewName = false;
    bool needsName = false;
    bool isPinned = false;
    bool isSelected = false;
    bool hasUnreadResult = false;
    bool hasJob = false;  ///< one that has not ended well
    BackgroundJobRow job;

    bool operator==(const TaskRow&) const = default;
};
