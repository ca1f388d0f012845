#include "UI/Windows.h"

#include "App/AppModel.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/GraphicsCard.h"
#include "Platform/WindowActivation.h"
#include "Style/Style.h"
#include "UI/AppTextType.h"
#include "UI/Companion/MotionPlayback/CharacterArtwork.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQuickWindow>
#include <QScreen>
#include <QSystemTrayIcon>

#include <algorithm>

Windows::Windows(AppModel& model)
    : model_(model), character_(engine_, model.clock(), model.settings()), anchor_(model, *this) {
    if (!hasGraphicsCard()) QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    Style::use();
    showPersona();
    QObject::connect(&model, &AppModel::personaChanged, &engine_, [this] { showPersona(); });
}

void Windows::showPersona() {
    // The first character's is that of the installed application.
    QIcon icon = QIcon::fromTheme(QStringLiteral("brivanta"));
    if (AppText::currentPersona() == AppPersona::irvessa) {
        const QImage own = OrvelCharacterArtworkStore::shared().image(QStringLiteral("IrvessaRuntimeAppIcon"));
        if (!own.isNull()) icon = QPixmap::fromImage(own);
    }
    QGuiApplication::setWindowIcon(icon);

    if (!taskLibrary_) return;
    const auto singleton = [](const char* name) { return qmlTypeId("Brivanta.UI", 1, 0, name); };
    Q_EMIT engine_.singletonInstance<AppTextType*>(singleton("AppText"))->changed();
    Q_EMIT engine_.singletonInstance<CharacterArtwork*>(singleton("CharacterArtwork"))->changed();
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
    QObject::connect(window, &QWindow::visibleChanged, &anchor_, &OrvelCompanionSceneAnchor::askForPass);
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

bool Windows::hasOpenWindow() {
    return std::ranges::any_of(QGuiApplication::topLevelWindows(), [](const QWindow* window) {
        return window->isVisible() && !window->flags().testFlag(Qt::BypassWindowManagerHint);
    });
}

bool Windows::canBeReopened() const {
    if (DesktopCharacter::isAvailable(AppText::currentPersona())) return true;
    const GlobalShortcutSetup& shortcut = *model_.shortcut();
    return (shortcut.globalShortcut() && shortcut.error().isEmpty()) || QSystemTrayIcon::isSystemTrayAvailable();
}
