#pragma once

#include "UI/Detail/TaskBundleDetailViewModel.h"
#include "UI/Media/MediaSource.h"
#include "UI/RowList.h"

/// The recordings in a work bundle, to be heard.
class Recordings : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ WRITE setViewModel REQUIRED)

  public:
    void setViewModel(TaskBundleDetailViewModel* viewModel);

  private:
    void refresh();

    TaskBundleDetailViewModel* viewModel_ = nullptr;
};
