#pragma once

#include "App/AppModel.h"
#include "UI/RowList.h"

/// The recordings that wait until the user goes on with them.
class UnfinishedRecordingRows : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ WRITE setApp REQUIRED)

  public:
    void setApp(AppModel* app);

  private:
    void refresh();

    AppModel* app_ = nullptr;
};
