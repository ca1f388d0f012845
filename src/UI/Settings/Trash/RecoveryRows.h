#pragma once

#include "App/AppModel.h"
#include "UI/RowList.h"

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
