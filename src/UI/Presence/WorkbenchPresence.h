#pragma once

#include "App/AppModel.h"
#include "UI/Presence/OrvelWorkbenchMoment.h"

/// What the character beside the workbench shows and says now.
class WorkbenchPresence : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ WRITE setApp REQUIRED)
    Q_PROPERTY(OrvelWorkbenchNavigation* navigation MEMBER navigation_ WRITE setNavigation REQUIRED)
    Q_PROPERTY(OrvelWorkbenchMomentPresentation moment MEMBER moment_ NOTIFY changed)
    /// The bubble's title as the chosen character says it
    Q_PROPERTY(QString speech READ speech NOTIFY changed)

  public:
    void setApp(AppModel* app);
    void setNavigation(OrvelWorkbenchNavigation* navigation);
    QString speech() const;

  Q_SIGNALS:
    void changed();

  private:
    void refresh();

    AppModel* app_ = nullptr;
    OrvelWorkbenchNavigation* navigation_ = nullptr;
    OrvelWorkbenchMomentPresentation moment_;
};
