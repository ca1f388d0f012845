#pragma once

#include "Bundle/Trash/RecoveryEntrySummary.h"

#include <QObject>

/// What the trash shows of an entry.
struct RecoveryRow {
    Q_GADGET
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString kind MEMBER kind)
    Q_PROPERTY(QString removed MEMBER removed)
    Q_PROPERTY(QString remaining MEMBER remaining)
    Q_PROPERTY(QString size MEMBER size)

  public:
    static RecoveryRow of(const RecoveryEntrySummary& entry, Date now);

    QUuid id;
    QString title;
    QString symbol;
    QString kind;
    QString removed;    ///< "Removed Dec 25, 2025, 2:38 PM"
    QString remaining;  ///< until it is gone for good
    QString size;

    bool operator==(const RecoveryRow&) const = default;
};
