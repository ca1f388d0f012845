#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"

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
