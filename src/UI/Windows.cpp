#include "UI/Windows.h"

#include "App/AppModel.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/GraphicsCard.h"
#include "Platform/WindowActivation.h"
#include "Style/Style.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQuickWindow>
#include <QScreen>
#include <QSystemTrayIcon>

Windows::Windows(AppModel& model) : model_(model) {
    if (!hasGraphicsCard()) QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    Style::use();
    QGuiApplication::setWindowIcon(QIcon(QStringLiteral(":/qt-project.org/imports/Brivanta/UI/ApplicationIcon.svg")));
    followModel();
}

void Windows::openTaskLibrary() {
    if (!taskLibrary_) taskLibrary_ = createTaskLibrary();
    taskLibrary_->setWindowStates(taskLibrary_->windowStates() & ~Qt::WindowMinimized);
    taskLibrary_->setVisible(true);
    taskLibrary_->raise();
    taskLibrary_->requestActivate();
    const auto giveKeyboard = [window = taskLibrary_] { bringToFront(*window); };
    if (taskLibrary_->isExposed()) {
        giveKeyboard();
    } else {
        // A window that is not yet on the screen can't have it, and then nobody has.
        QObject::connect(taskLibrary_, &QQuickWindow::frameSwapped, taskLibrary_, giveKeyboard,
                         static_cast<Qt::ConnectionType>(Qt::QueuedConnection | Qt::SingleShotConnection));
    }
}

QQuickWindow* Windows::createTaskLibrary() {
    engine_.setInitialProperties({{QStringLiteral("model"), QVariant::fromValue(&model_)},
                                  {QStringLiteral("navigation"), QVariant::fromValue(&navigation_)}});
    engine_.loadData("import Brivanta.UI\nTaskLibraryWindow {}");
    auto* window = qobject_cast<QQuickWindow*>(engine_.rootObjects().value(0));
    if (!window) throw Error(AppText::bilingual(u"无法载入界面。", u"The interface could not be loaded."));

    constexpr QSize titleBar(0, 40);
    const QSize room = window->screen()->availableSize() - titleBar;
    window->setMinimumSize(window->minimumSize().boundedTo(room));
    window->resize(window->size().boundedTo(room));
    return window;
}

void Windows::showRequiredSetup() {
    navigation_.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Permissions);
    openTaskLibrary();
}

/// The main window leaves the screen to a recording, and comes back when there is something to ask or to say.
void Windows::followRecording(RecordingPhase last, RecordingPhase phase) {
    const bool hasEnded = last == RecordingPhase::recording || last == RecordingPhase::finishing;
    if (phase == RecordingPhase::recording) {
        if (taskLibrary_ && taskLibrary_->isVisible()) makeWay();
    } else if (phase == RecordingPhase::naming || (phase == RecordingPhase::idle && hasEnded)) {
        navigation_.showBundles();
        openTaskLibrary();
    } else if (last == RecordingPhase::preparing && !model_.permissions()->hasCorePermissions()) {
        showRequiredSetup();
    }
}

void Windows::makeWay() {
    const bool canStopElsewhere = model_.shortcut()->globalShortcut() || QSystemTrayIcon::isSystemTrayAvailable();
    if (canStopElsewhere) {
        taskLibrary_->showMinimized();
    } else {
        taskLibrary_->lower();  // the only button that ends the recording stays within reach
    }
}

void Windows::followModel() {
    const Activity* activity = model_.activity();
    const auto follow = [this, activity, phase = activity->state().recording]() mutable {
        const RecordingPhase last = std::exchange(phase, activity->state().recording);
        if (phase != last && !activity->isTerminating()) followRecording(last, phase);
    };
    const auto showSetup = [this] {
        if (model_.permissions()->isShowingOnboarding()) showRequiredSetup();
    };
    const auto callUser = [this] {
        if (taskLibrary_) taskLibrary_->alert(0);
    };
    const auto askAboutSharing = [this, activity] {
        const bool canInterrupt = activity->state().recording == RecordingPhase::idle;
        if (model_.aiDataSharingConsent()->isAsking() && canInterrupt) openTaskLibrary();
    };
    QObject::connect(activity, &Activity::changed, &navigation_, follow);
    QObject::connect(model_.permissions(), &PermissionSetup::isShowingOnboardingChanged, &navigation_, showSetup);
    QObject::connect(model_.aiDataSharingConsent(), &AIDataSharingConsentController::questionChanged, &navigation_,
                     askAboutSharing);
    QObject::connect(model_.notices(), &Notices::posted, &navigation_, callUser);
}
