#pragma once

#include "UI/Detail/TaskBundleDetailViewModel.h"
#include "UI/Media/MediaSource.h"
#include "UI/RowList.h"

/// The screenshots and recordings that the user adds to the next revision of a work bundle.
class Supplements : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ WRITE setViewModel REQUIRED)
    /// Of the screenshots that can be added, for a dialog
    Q_PROPERTY(QString pictureFileNames READ pictureFileNames CONSTANT)

  public:
    void setViewModel(TaskBundleDetailViewModel* viewModel);

    static QString pictureFileNames();
    Q_INVOKABLE void importScreenshots(const QStringList& paths);
    Q_INVOKABLE void importAudio(const QStringList& paths);
    Q_INVOKABLE void removeSupplement(const QString& id);

  Q_SIGNALS:
    void lastRemoved();  ///< by the user: none is left

  private:
    void refresh();

    TaskBundleDetailViewModel* viewModel_ = nullptr;
};
