#pragma once

#include "App/AppModel.h"
#include "Bundle/Trash/RecoveryManifest.h"
#include "UI/RowList.h"

#include <QObject>

/// What the trash shows of an entry. Its texts are made when they are seen, because dates take time to write.
struct RecoveryRow {
    Q_GADGET
    Q_PROPERTY(QUuid id READ id)
    Q_PROPERTY(QString title READ title)
    Q_PROPERTY(QString symbol READ symbol)
    Q_PROPERTY(QString kind READ kind)
    Q_PROPERTY(QString version READ version)
    Q_PROPERTY(QString removed READ removed)
    Q_PROPERTY(QString remaining MEMBER remaining)
    Q_PROPERTY(QString size READ size)

  public:
    static RecoveryRow of(const RecoveryEntrySummary& entry, Date now);

    const QUuid& id() const { return entry.id; }
    const QString& title() const { return entry.title; }
    QString symbol() const;
    QString kind() const;
    QString version() const;  ///< "Version 2 · Dec 25, 2:38 PM", of a recording only the time
    QString removed() const;  ///< "Removed Dec 25, 2025, 2:38 PM"
    QString size() const;

    RecoveryEntrySummary entry;
    QString remaining;  ///< until it is gone for good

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
