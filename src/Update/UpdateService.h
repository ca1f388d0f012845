#pragma once

#include "Core/Async/AsyncScope.h"
#include "Platform/Settings.h"
#include "Update/AppcastUpdateChecking.h"

#include <QQmlEngine>

/// Offers newer versions of the application, at a moment that suits: while the safety gate gives a reason, nothing is
/// shown by itself and nothing is installed. A build without a feed never asks for one. For the interface thread.
class UpdateService final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(QString installedVersion READ installedVersion CONSTANT)
    /// Why there are no updates at all
    Q_PROPERTY(QString configurationMessage READ configurationMessage NOTIFY changed)
    /// Why none can be installed now
    Q_PROPERTY(QString safetyMessage READ safetyMessage NOTIFY changed)
    /// What came of the last check that the user asked for
    Q_PROPERTY(QString checkMessage READ checkMessage NOTIFY changed)
    Q_PROPERTY(bool isCheckingFeed READ isCheckingFeed NOTIFY changed)
    Q_PROPERTY(bool canCheckForUpdates READ canCheckForUpdates NOTIFY changed)
    /// Empty without an update
    Q_PROPERTY(QString availableUpdateDescription READ availableUpdateDescription NOTIFY changed)
    Q_PROPERTY(QString releaseNotes READ releaseNotes NOTIFY changed)
    Q_PROPERTY(bool gentleReminderAvailable READ gentleReminderAvailable NOTIFY changed)
    Q_PROPERTY(Offer offer READ offer NOTIFY changed)
    Q_PROPERTY(double downloadProgress READ downloadProgress NOTIFY changed)

  public:
    /// How far the user is with the update that is shown.
    enum class Offer { Hidden, Shown, Downloading, Installing };
    Q_ENUM(Offer)

    struct Services {
        Clock& clock;
        LLMHTTPTransport& network;
        Settings& settings;
        QString folder;  ///< for the download
        std::function<Async<>(QString package, QByteArray signature)> installPackage;
        /// Why an update may not be shown or installed now; empty when it may.
        std::function<QString()> safetyGate;
        UpdateConfiguration configuration = UpdateConfiguration::ofThisBuild();
    };
    explicit UpdateService(Services services);

    /// From now on looks once a day by itself.
    void startScheduledChecks();
    Q_INVOKABLE void checkForUpdates();
    /// Shows the update that was found before. What is in the way now, it waits for.
    Q_INVOKABLE void showAvailableUpdate();
    /// To be called whenever the safety gate may answer something else.
    void activityDidChange();

    Q_INVOKABLE void install();
    /// The user wants to decide later, also while the update is being downloaded.
    Q_INVOKABLE void dismiss();
    /// The user does not want this version.
    Q_INVOKABLE void skip();

    /// Whether the user should be asked before a recording.
    bool shouldRemindBeforeSession() const { return item_ && item_->policy == UpdateReminderPolicy::strong; }
    /// Whether quitting now would come in the way of one.
    bool isUpdateInstallationPending() const { return offer_ == Offer::Installing; }

    QString installedVersion() const;
    QString configurationMessage() const;
    const QString& safetyMessage() const { return safetyMessage_; }
    const QString& checkMessage() const { return checkMessage_; }
    bool isCheckingFeed() const { return isCheckingFeed_; }
    bool canCheckForUpdates() const;
    QString availableUpdateDescription() const;
    QString releaseNotes() const { return item_ ? item_->notes : QString(); }
    bool gentleReminderAvailable() const { return gentleReminderAvailable_; }
    Offer offer() const { return offer_; }
    double downloadProgress() const { return downloadProgress_; }

  Q_SIGNALS:
    void changed();
    /// The new version is in place and begins with the next start.
    void installed();
    void installationFailed(const std::exception_ptr& error);

  private:
    Async<> checkRegularly();
    Async<> checkForUser();
    Async<> installItem();
    Async<bool> downloadAndInstall();
    bool isSafe();
    void show(Offer offer);
    void holdBack();

    const Services services_;
    const bool isConfigured_;
    AppcastUpdateChecking driver_;
    std::optional<AppcastItem> item_;
    QString safetyMessage_;
    QString checkMessage_;
    bool isCheckingFeed_ = false;
    bool gentleReminderAvailable_ = false;
    bool deferredAutomaticPresentation_ = false;  ///< shown once the user has nothing under way
    Offer offer_ = Offer::Hidden;
    double downloadProgress_ = 0;
    AsyncScope work_;
    AsyncScope installation_;
};
