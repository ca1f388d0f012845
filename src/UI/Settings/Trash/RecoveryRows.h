#pragma once

#include "App/AppModel.h"
#include "Bundle/Trash/RecoveryManifest.h"
#include "UI/RowList.h"

#include <QObject>

/// What the trash shows of an entry.
struct RecoveryRow {
    Q_GADGET
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(QString kind MEMBER kind)
    Q_PROPERTY(QString version MEMBER version)
    Q_PROPERTY(QString removed MEMBER removed)
    Q_PROPERTY(QString remaining MEMBER remaining)
    Q_PROPERTY(QString size MEMBER size)

  public:
    static RecoveryRow of(const RecoveryEntrySummary& entry, Date now);

    QUuid id;
    QString title;
    QString symbol;
    QString kind;
    QString version;    ///< "Version 2 · Dec 25, 2:38 PM", of a recording only the time
    QString removed;    ///< "Removed Dec 25, 2025, 2:38 PM"
    QString remaining;  ///< until it is gone for good
    QString size;

    bool operator==(const RecoveryRow&) const = default;
};

/// The entries of the trash.
class RecoveryRows : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ WRITE setApp REQUIRED)
    Q_PROPERTY(int count READ count NOTIFY changed)
    /// While nothing is known of the trash.
    Q_PROPERTY(bool isLoading MEMBER isLoading_ NOTIFY changed)

  public:
    /// Also lists the trash anew.
    void setApp(AppModel* app);
    int count() const { return rowCount(); }

    Q_INVOKABLE QVariantList ids() const;
    Q_INVOKABLE void permanentlyDelete(const QVariantList& ids);
    /// Selects the task in the library that was restored last.
    Q_INVOKABLE void selectRestoredTask();

  Q_SIGNALS:
    void changed();

  private:
    void refresh();

    AppModel* app_ = nullptr;
    bool isLoading_ = false;
    AsyncScope work_;
};
