#pragma once

#include <QQmlApplicationEngine>

class AppModel;

/// The windows of the application. They live no longer than this object.
///
/// A page is a QML file in this folder. What it knows and does is a C++ class with a QML_ELEMENT beside it, or the
/// AppModel, which the window hands down. Its texts come from AppText, its looks from the folder Style.
class Windows final {
  public:
    explicit Windows(AppModel& model);

    /// Opens the main window. Called once.
    void openTaskLibrary();

  private:
    AppModel& model_;
    QQmlApplicationEngine engine_;
};
