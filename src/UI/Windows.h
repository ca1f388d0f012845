#pragma once

#include "UI/Companion/DesktopCharacter.h"
#include "UI/OrvelWorkbenchNavigation.h"
#include "UI/Shell/OrvelCompanionSceneAnchor.h"
#include "UI/Shell/OrvelPresenceCoordinator.h"
#include "UI/Shell/SpokenNews.h"
#include "UI/Shell/WorkbenchMemory.h"

#include <QQmlEngine>
#include <QTimer>

#include <memory>

class AppModel;
class QQuickWindow;

/// The windows of the application, and the ways to open them. They live no longer than this object. When one opens by
/// itself, OrvelCompanionSceneAnchor has decided that.
///
/// A page is a QML file in this folder. What it knows and does is a C++ class with a QML_ELEMENT beside it, or the
/// AppModel, which the window hands down. Its texts come from AppText, its looks from the folder Style.
class Windows final {
  public:
    Windows(QQmlEngine& engine, AppModel& model);

    /// Opens the main window, or brings it to the front. A new user gets the first meeting in its place.
    void openTaskLibrary();
    /// Opens it among the windows that the desktop brings back at login. Which one is in front, the desktop knows.
    void openWithSession();
    /// Puts the main window in the place of the first meeting.
    void endFirstMeeting();
    /// Opens the window in which the character introduces itself.
    void openIntroduction();
    /// Opens it with the task library in it, or with this page of the settings. Behind the first meeting, nothing
    /// turns.
    void showWorkBundles();
    void showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection section);
    /// The same for a question that the user has called: a file dialog doesn't stay in front of it.
    void ask();
    /// Shows it for something that the user has not called, and leaves the keyboard where it is.
    void showStatus();
    /// Opens it with what is missing before one can record.
    void showRequiredSetup();
    /// Leaves the screen to the work that is shown.
    void makeWay();
    /// The same for a recording that may yet be called off; then comeBack() undoes it. Only what is in front goes.
    void makeWayEarly();
    void comeBack();
    /// Whether the user finds the application again when all its windows are closed.
    bool canBeReopened() const;

    /// Panels don't count: the user neither opens nor closes them.
    static bool hasOpenWindow();
    /// Whether the user has just called the main window, and will see it in a moment.
    bool isMainWindowArriving() const { return arrivalTime_.isActive(); }

    OrvelWorkbenchNavigation& navigation() { return navigation_; }
    OrvelPresenceCoordinator& presence() { return presence_; }
    DesktopCharacter& character() { return character_; }

  private:
    /// The main window, or the first meeting in its place; made when there is none yet.
    QQuickWindow& mainWindow();
    /// Puts the chosen character's texts and pictures in place of the last one's.
    void showPersona();
    std::unique_ptr<QQuickWindow> createWindow(const char* type, const QVariantMap& properties);
    /// Gives a new window what all of them have.
    void equip(QQuickWindow& window);
    template <typename T>
    std::unique_ptr<T> create(const char* type, const QVariantMap& properties);
    static void open(QQuickWindow& window);
    /// Shows a window that the user has not called, perhaps just where they click in another program.
    void surprise(QQuickWindow& window);

    QQmlEngine& engine_;
    AppModel& model_;
    OrvelWorkbenchNavigation navigation_;
    WorkbenchMemory memory_;
    bool hasMadeWayEarly_ = false;
    QMetaObject::Connection arrival_;   ///< there while the user has called the main window and can't yet see it
    QTimer arrivalTime_;                ///< runs as long, but not forever: it may be on another workspace
    QMetaObject::Connection surprise_;  ///< there while it has shown itself and the user can't yet see it
    OrvelPresenceCoordinator presence_;
    DesktopCharacter character_;
    std::unique_ptr<QQuickWindow> taskLibrary_;
    std::unique_ptr<QQuickWindow> firstMeeting_;
    std::unique_ptr<QQuickWindow> introduction_;
    std::unique_ptr<QQuickWindow> fontPlayground_;
    OrvelCompanionSceneAnchor anchor_;
    SpokenNews spokenNews_;
};
