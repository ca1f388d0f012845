#include "UI/Windows.h"

#include "App/AppModel.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/GraphicsCard.h"
#include "Platform/WindowActivation.h"
#include "Style/Style.h"
#include "UI/AppTextType.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQuickWindow>
#include <QScreen>
#include <QSystemTrayIcon>

Windows::Windows(AppModel& model) : model_(model), anchor_(model, *this) {
    if (!hasGraphicsCard()) QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    Style::use();
    QGuiApplication::setWindowIcon(QIcon::fromTheme(QStringLiteral("brivanta")));
    QObject::connect(&model, &AppModel::personaChanged, &engine_, [this] {
        const int texts = qmlTypeId("Brivanta.UI", 1, 0, "AppText");
        if (taskLibrary_) Q_EMIT engine_.singletonInstance<AppTextType*>(texts)->changed();
    });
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

void Windows::showWorkBundles() {
    navigation_.showBundles();
    openTaskLibrary();
}

void Windows::showStatus() {
    if (!taskLibrary_ || !isInSight(*taskLibrary_)) {
        showWorkBundles();
    } else if (!taskLibrary_->isActive()) {
        taskLibrary_->alert(0);
    }
}

void Windows::showRequiredSetup() {
    navigation_.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Permissions);
    openTaskLibrary();
}

void Windows::makeWay() {
    if (!taskLibrary_ || !taskLibrary_->isVisible()) return;
    if (canBeReopened()) {
        taskLibrary_->showMinimized();
    } else {
        taskLibrary_->lower();  // the only button that ends the recording stays within reach
    }
}

bool Windows::canBeReopened() const {
    const GlobalShortcutSetup& shortcut = *model_.shortcut();
    return (shortcut.globalShortcut() && shortcut.error().isEmpty()) || QSystemTrayIcon::isSystemTrayAvailable();
}
