#include "UI/Windows.h"

#include "App/AppModel.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/GraphicsCard.h"
#include "Platform/WindowActivation.h"
#include "Style/ScreenReader.h"
#include "Style/Style.h"
#include "Style/UserHands.h"
#include "UI/AppTextType.h"
#include "UI/Companion/MotionPlayback/CharacterArtwork.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Dialogs/OpenPanel.h"
#include "UI/KeyboardPlace.h"

#include <QGuiApplication>
#include <QIcon>
#include <QImageReader>
#include <QQmlComponent>
#include <QQuickWindow>
#include <QScreen>
#include <QSystemTrayIcon>
#include <QTimer>

#include <algorithm>

namespace {

const QString modelProperty = QStringLiteral("model");
const QString navigationProperty = QStringLiteral("navigation");

/// Lets Qt use its own reader at once: otherwise it would load those for all other formats first, and ask them.
QPixmap readPng(const QString& path) {
    QImageReader reader(path, "png");
    reader.setAutoDetectImageFormat(false);
    return QPixmap::fromImageReader(&reader);
}

/// The first character's is that of the installed application.
QIcon iconOf(AppPersona persona) {
    if (persona == AppPersona::irvessa) {
        const QImage own = OrvelCharacterArtworkStore::shared().image(QStringLiteral("IrvessaRuntimeAppIcon"));
        if (!own.isNull()) return QPixmap::fromImage(own);
    }
    QIcon icon;
    for (const int size : {16, 22, 24, 32, 48, 64, 128}) {
        icon.addPixmap(readPng(QStringLiteral(":/icons/hicolor/%1x%1/apps/brivanta.png").arg(size)));
    }
    return icon;
}

}  // namespace

Windows::Windows(QQmlEngine& engine, AppModel& model)
    : engine_(engine),
      model_(model),
      memory_(model),
      character_(engine_, model.clock(), model.settings()),
      anchor_(model, *this),
      spokenNews_(model) {
    if (!hasGraphicsCard()) QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    Style::use();
    showPersona();
    arrivalTime_.setSingleShot(true);
    arrivalTime_.setInterval(std::chrono::seconds(1));
    QObject::connect(&arrivalTime_, &QTimer::timeout, &anchor_, &OrvelCompanionSceneAnchor::askForPass);
    QObject::connect(&model, &AppModel::personaChanged, &navigation_, [this] { showPersona(); });
    QObject::connect(&navigation_, &OrvelWorkbenchNavigation::introductionRequested, &navigation_,
                     [this] { openIntroduction(); });
    QObject::connect(&navigation_, &OrvelWorkbenchNavigation::fontPlaygroundRequested, &navigation_, [this] {
        if (!fontPlayground_ || !fontPlayground_->isVisible())
            fontPlayground_ = createWindow("WhiteboardFontPlaygroundView", {});
        open(*fontPlayground_);
    });
}

void Windows::showPersona() {
    QGuiApplication::setWindowIcon(iconOf(AppText::currentPersona()));

    // Asking for a type before a window has loaded the module would keep all its types from being registered.
    if (!taskLibrary_ && !firstMeeting_) return;
    const auto singleton = [](const char* name) { return qmlTypeId("Brivanta.UI", 1, 0, name); };
    Q_EMIT engine_.singletonInstance<AppTextType*>(singleton("AppText"))->changed();
    Q_EMIT engine_.singletonInstance<CharacterArtwork*>(singleton("CharacterArtwork"))->changed();
}

void Windows::openTaskLibrary() {
    QQuickWindow& window = mainWindow();
    open(window);
    QObject::disconnect(surprise_);
    QObject::disconnect(arrival_);
    const auto look = [this, &window] {
        if (isInSight(window)) QObject::disconnect(arrival_);
    };
    if (!navigation_.isWorkbenchPresented()) arrivalTime_.start();
    arrival_ = QObject::connect(&window, &QQuickWindow::frameSwapped, &window, look, Qt::QueuedConnection);
    window.update();
}

void Windows::openWithSession() { mainWindow().setVisible(true); }

QQuickWindow& Windows::mainWindow() {
    if (model_.welcomeTour()->isPending()) {
        if (!firstMeeting_) {
            firstMeeting_ = createWindow("WelcomeTourView", {{modelProperty, QVariant::fromValue(&model_)}});
        }
        return *firstMeeting_;
    }
    if (!taskLibrary_) {
        taskLibrary_ = createWindow("TaskLibraryWindow", {{modelProperty, QVariant::fromValue(&model_)},
                                                          {navigationProperty, QVariant::fromValue(&navigation_)}});
        memory_.restore(*taskLibrary_);
    }
    return *taskLibrary_;
}

void Windows::endFirstMeeting() {
    showWorkBundles();
    constexpr std::chrono::milliseconds untilTheOtherIsThere(140);
    QTimer::singleShot(untilTheOtherIsThere, &navigation_, [this] {
        if (firstMeeting_) firstMeeting_->close();
        firstMeeting_.reset();
    });
}

void Windows::openIntroduction() {
    if (model_.welcomeTour()->isPending()) return openTaskLibrary();
    if (!introduction_) {
        introduction_ = createWindow(
            "OrvelIntroductionView",
            {{modelProperty, QVariant::fromValue(&model_)}, {navigationProperty, QVariant::fromValue(&navigation_)}});
    }
    open(*introduction_);
}

void Windows::open(QQuickWindow& window) {
    window.setVisible(true);
    window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
    window.raise();
    window.requestActivate();
    const auto giveKeyboard = [&window] { bringToFront(window); };
    if (window.isExposed()) {
        giveKeyboard();
    } else {
        // A window that is not yet on the screen can't have it, and then nobody has.
        QObject::connect(&window, &QQuickWindow::frameSwapped, &window, giveKeyboard,
                         static_cast<Qt::ConnectionType>(Qt::QueuedConnection | Qt::SingleShotConnection));
    }
}

template <typename T>
std::unique_ptr<T> Windows::create(const char* type, const QVariantMap& properties) {
    QQmlComponent component(&engine_);
    component.setData(QByteArray("import Brivanta.UI\n").append(type).append(" {}"), {});
    std::unique_ptr<QObject> object(component.isReady() ? component.createWithInitialProperties(properties) : nullptr);
    if (!qobject_cast<T*>(object.get())) {
        qCritical("%s", qUtf8Printable(component.errorString()));
        throw Error(AppText::bilingual(u"无法载入界面。", u"The interface could not be loaded."));
    }
    return std::unique_ptr<T>(static_cast<T*>(object.release()));
}

void Windows::equip(QQuickWindow& window) {
    new KeyboardPlace(window);
    const QVariantMap properties{{modelProperty, QVariant::fromValue(&model_)},
                                 {QStringLiteral("window"), QVariant::fromValue(&window)}};
    create<QObject>("WindowKeys", properties).release()->setParent(&window);
    QObject::connect(&window, &QWindow::visibleChanged, &anchor_, &OrvelCompanionSceneAnchor::askForPass);
}

std::unique_ptr<QQuickWindow> Windows::createWindow(const char* type, const QVariantMap& properties) {
    auto created = create<QQuickWindow>(type, properties);
    equip(*created);
    return created;
}

void Windows::showWorkBundles() {
    if (!model_.welcomeTour()->isPending()) navigation_.showBundles();
    openTaskLibrary();
}

void Windows::showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection section) {
    if (!model_.welcomeTour()->isPending()) navigation_.showSettings(section);
    openTaskLibrary();
}

void Windows::ask() {
    OpenPanel::dismiss();
    showWorkBundles();
}

void Windows::showStatus() {
    QQuickWindow& window = mainWindow();
    // A busy window manager has not yet done what the user wanted. Shown anew, the window would lose the keyboard.
    if (arrival_ && !isInSight(window)) return open(window);
    const bool isMinimized = window.windowStates().testFlag(Qt::WindowMinimized);
    const bool isAppearing = window.isVisible() && !isMinimized && !window.isExposed();
    if (!isAppearing && !isInSight(window)) surprise(window);
    if (!window.isActive()) window.alert(0);
}

void Windows::surprise(QQuickWindow& window) {
    showWithoutKeyboard(window);
    const auto protectOthers = [&window] { UserHands::shared().dropClicksInFlight(window); };
    protectOthers();
    // The user sees it only with its first picture.
    surprise_ = QObject::connect(&window, &QQuickWindow::frameSwapped, &window, protectOthers,
                                 static_cast<Qt::ConnectionType>(Qt::QueuedConnection | Qt::SingleShotConnection));
}

void Windows::showRequiredSetup() {
    showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Permissions);
    ScreenReader::say(
        AppText::bilingual(u"还不能录制。%1", u"Nothing can be recorded yet. %1", {model_.permissions()->missing()}));
}

void Windows::makeWayEarly() {
    if (!taskLibrary_ || !taskLibrary_->isActive()) return;
    makeWay();
    hasMadeWayEarly_ = true;
}

void Windows::comeBack() {
    if (std::exchange(hasMadeWayEarly_, false)) openTaskLibrary();
}

void Windows::makeWay() {
    hasMadeWayEarly_ = false;
    QObject::disconnect(arrival_);
    OpenPanel::dismiss();
    if (introduction_) introduction_->close();
    if (!taskLibrary_ || !taskLibrary_->isVisible()) return;
    if (canBeReopened()) {
        // Only minimised, it would come over the work when the user switches between two programs.
        taskLibrary_->hide();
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
    // Before the first meeting is over, the character isn't on the desktop.
    if (!model_.welcomeTour()->isPending() && DesktopCharacter::isAvailable(AppText::currentPersona())) return true;
    return model_.shortcut()->works() || QSystemTrayIcon::isSystemTrayAvailable();
}
