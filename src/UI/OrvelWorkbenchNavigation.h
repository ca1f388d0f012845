#pragma once

#include <QQmlEngine>
#include <QUuid>

/// What the main window shows: the task library, or one section of the settings. There is one as long as the
/// application runs, on the interface thread; menus, the tray and the pages themselves lead the user by it.
class OrvelWorkbenchNavigation : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The windows are given the one there is.")
    Q_PROPERTY(OrvelWorkbenchRoute route MEMBER route_ NOTIFY routeChanged)
    Q_PROPERTY(OrvelSettingsSection settingsSection MEMBER settingsSection_ NOTIFY settingsSectionChanged)
    /// Every new value asks the settings once to put the cursor into the field of the API key.
    Q_PROPERTY(QUuid apiKeyFocusRequestID MEMBER apiKeyFocusRequestID_ NOTIFY apiKeyFocusRequestIDChanged)
    Q_PROPERTY(bool isApiKeyFocusRequested READ isApiKeyFocusRequested NOTIFY apiKeyFocusRequestIDChanged)
    /// Whether these windows are on the screen.
    Q_PROPERTY(bool isWorkbenchPresented MEMBER isWorkbenchPresented_ NOTIFY isWorkbenchPresentedChanged)
    Q_PROPERTY(bool isIntroductionPresented MEMBER isIntroductionPresented_ NOTIFY isIntroductionPresentedChanged)

  public:
    enum class OrvelWorkbenchRoute { Bundles, Settings };
    Q_ENUM(OrvelWorkbenchRoute)
    /// In the order in which the settings list them.
    enum class OrvelSettingsSection { Persona, Permissions, General, Agent, Updates, Trash };
    Q_ENUM(OrvelSettingsSection)

    Q_INVOKABLE static QString title(OrvelSettingsSection section);

    /// Keeps the section for the next visit to the settings.
    Q_INVOKABLE void showBundles();
    Q_INVOKABLE void showSettings(OrvelSettingsSection section);
    /// With the cursor in the field of the API key.
    Q_INVOKABLE void showApiKeyField();

    OrvelWorkbenchRoute route() const { return route_; }
    OrvelSettingsSection settingsSection() const { return settingsSection_; }
    bool isWorkbenchPresented() const { return isWorkbenchPresented_; }
    bool isIntroductionPresented() const { return isIntroductionPresented_; }
    bool isApiKeyFocusRequested() const { return !apiKeyFocusRequestID_.isNull(); }

  Q_SIGNALS:
    /// The user wants to see the window in which the character introduces itself.
    void introductionRequested();
    void fontPlaygroundRequested();
    void routeChanged();
    void settingsSectionChanged();
    void apiKeyFocusRequestIDChanged();
    void isWorkbenchPresentedChanged();
    void isIntroductionPresentedChanged();

  private:
    template <typename T>
    void change(T& member, T value, void (OrvelWorkbenchNavigation::*signal)());

    OrvelWorkbenchRoute route_{};
    OrvelSettingsSection settingsSection_{};
    QUuid apiKeyFocusRequestID_;
    bool isWorkbenchPresented_ = false;
    bool isIntroductionPresented_ = false;
};
