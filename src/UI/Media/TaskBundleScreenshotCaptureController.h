#pragma once

#include "App/AppModel.h"
#include "Platform/HelperProgram.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

/// Lets the user take a picture of the screen, without our own windows on it, and adds it to the next revision of the
/// work bundle. For the interface thread.
class TaskBundleScreenshotCaptureController : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ REQUIRED)
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ REQUIRED)
    Q_PROPERTY(bool isCapturing MEMBER isCapturing_ NOTIFY changed)
    Q_PROPERTY(QString errorMessage MEMBER errorMessage_ NOTIFY changed)

  public:
    explicit TaskBundleScreenshotCaptureController(QObject* parent = nullptr)
        : TaskBundleScreenshotCaptureController(helperProgram(u"brivanta-screenshot"), parent) {}
    explicit TaskBundleScreenshotCaptureController(QString program, QObject* parent = nullptr)
        : QObject(parent), program_(std::move(program)) {}

    /// Does nothing while there is an obstacle.
    Q_INVOKABLE void captureSupplementScreenshot();
    /// As the user does with Escape.
    Q_INVOKABLE void cancel() { picture_.endAll(); }

  Q_SIGNALS:
    void changed();

  private:
    Async<> capture();
    /// Whether there is a picture now; false when the user wants none.
    Async<bool> takePicture(QString path);
    void end(const QString& errorMessage = {});
    void setCapturing(bool isCapturing);

    const QString program_;
    AppModel* app_ = nullptr;
    TaskBundleDetailViewModel* viewModel_ = nullptr;
    bool isCapturing_ = false;
    QString errorMessage_;
    SystemClock clock_;
    AsyncScope work_;
    AsyncScope picture_;
};
