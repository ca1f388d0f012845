#pragma once

#include "Core/Models/Library/VantleTaskRecord.h"

#include <QObject>

/// What there is to know about a task without opening its work bundle.
struct TaskSummary {
    Q_GADGET
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString date MEMBER date)
    Q_PROPERTY(QString length MEMBER length)
    Q_PROPERTY(QString size MEMBER size)
    Q_PROPERTY(QString completeness MEMBER completeness)
    Q_PROPERTY(bool isComplete MEMBER isComplete)

  public:
    static TaskSummary of(const VantleTaskRecord& task);

    QUuid id;
    QString title;
    QString date;
    QString length;
    QString size;
    QString completeness;
    bool isComplete = false;

    bool operator==(const TaskSummary&) const = default;
};
