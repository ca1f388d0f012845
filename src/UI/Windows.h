#pragma once

#include "UI/OrvelWorkbenchNavigation.h"

#include <QQmlApplicationEngine>

class AppModel;
class QQuickWindow;
enum class RecordingPhase;

/// The windows of the application. They live no longer than this object.
///
/// A page is a QML file in this folder. What it knows and does is a C++ class with a QML_ELEMENT beside it, or the
/// AppModel, which the window hands down. Its texts come from AppText, its looks from the folder Style.
class Windows final {
  public:
    explicit Windows(AppModel& model);

    /// Opens the main window, or brings it to the front.
    void openTaskLibrary();
    /// Opens it with what is missing before one can record.
    void showRequiredSetup();
    OrvelWorkbenchNavigation& navigation() { return navigation_; }

  private:
    QQuickWindow* createTaskLibrary();
    void followModel();
    /// Leaves the screen to the work that is shown.
    void makeWay();
    void followRecording(RecordingPhase last, RecordingPhase phase);

    AppModel& model_;
    OrvelWorkbenchNavigation navigation_;
    QQmlApplicationEngine engine_;
    QQuickWindow* taskLibrary_ = nullptr;
};
