#pragma once

#include "UI/Detail/TaskBundleDetailViewModel.h"
#include "UI/Media/MediaSource.h"
#include "UI/RowList.h"

/// The screenshots and recordings that the user adds to the next revision of a work bundle.
class Supplements : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ WRITE setViewModel REQUIRED)
    Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)

  public:
    void setViewModel(TaskBundleDetailViewModel* viewModel);

    /// Whether the bundle takes anything new at all.
    bool canAdd() const { return viewModel_->capability(VantleBundleCapability::addSupplement); }
    Q_INVOKABLE void importScreenshots(const QStringList& paths);
    Q_INVOKABLE void importAudio(const QStringList& paths);
    Q_INVOKABLE void removeSupplement(const QString& id);

  Q_SIGNALS:
    void changed();

  private:
    void refresh();

    TaskBundleDetailViewModel* viewModel_ = nullptr;
};
