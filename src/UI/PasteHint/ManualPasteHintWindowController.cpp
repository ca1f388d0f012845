#include "UI/PasteHint/ManualPasteHintWindowController.h"

#include "Core/Async/Background.h"
#include "Core/Error.h"
#include "Platform/AccessibleWindow.h"
#include "Platform/FreeArea.h"
#include "UI/PasteHint/PasteHintPlace.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QScreen>

namespace {

/// Where the user will paste; nothing when the agent does not tell in time. Blocks.
std::optional<QRect> inputFieldOf(const DesktopWindow& agent) {
    constexpr std::chrono::milliseconds answerLimit(75);
    constexpr qint64 limitMs = 600;
    try {
        return AccessibleWindow::open(agent, answerLimit, QDeadlineTimer(limitMs))->inputField();
    } catch (const AccessibilityError&) {
        return std::nullopt;
    }
}

/// The screen that shows the middle of a place of the desktop, which is told in pixels.
const QScreen* screenOf(const QRect& pixels) {
    for (const QScreen* screen : QGuiApplication::screens()) {
        const QRect area(screen->geometry().topLeft(), screen->geometry().size() * screen->devicePixelRatio());
        if (area.contains(pixels.center())) return screen;
    }
    return QGuiApplication::primaryScreen();
}

QRect inWindowCoordinates(const QRect& pixels, const QScreen& screen) {
    const QPoint origin = screen.geometry().topLeft();
    const qreal scale = screen.devicePixelRatio();
    return {origin + (pixels.topLeft() - origin) / scale, pixels.size() / scale};
}

}  // namespace

bool ManualPasteHintWindowController::show(const QString& name, const DesktopWindow& agent,
                                           const std::function<void()>& showFile) {
    dismiss();
    process_ = agent.processIdentifier;
    if (!applications_) {
        applications_ = std::make_unique<RunningApplications>();
        connect(applications_.get(), &RunningApplications::activated, this, [this](const RunningApplication& now) {
            if (now.processIdentifier != process_) dismiss();
        });
        connect(applications_.get(), &RunningApplications::allLeft, this, &ManualPasteHintWindowController::dismiss);
    }
    const auto front = applications_->frontmost();
    if (!front || front->processIdentifier != process_) return false;

    QQmlComponent component(&engine_);
    component.setData("import Brivanta.UI\nManualPasteHintPanel {}", {});
    panel_.reset(qobject_cast<QQuickWindow*>(component.createWithInitialProperties(
        {{QStringLiteral("agentName"), name}, {QStringLiteral("needsFile"), bool(showFile)}})));
    if (!panel_) throw InternalError(component.errorString());
    showFile_ = showFile;
    // The file manager takes the panel away.
    connect(panel_.get(), SIGNAL(fileWanted()), this, SLOT(showFile()), Qt::QueuedConnection);
    search_.start(showBesideField(agent));
    return true;
}

void ManualPasteHintWindowController::dismiss() {
    search_.endAll();
    panel_.reset();
}

Async<> ManualPasteHintWindowController::showBesideField(DesktopWindow agent) {
    // In a browser the user first goes to the agent's page, and types in the address bar.
    const auto find = [agent](const std::stop_token&) { return inputFieldOf(agent); };
    const std::optional<QRect> field = showFile_ ? std::nullopt : co_await inBackground(find);
    const auto placeAgain = [=, this] { place(agent, field); };
    if (!screens_) screens_.emplace();
    connect(&*screens_, &ScreenChanges::changed, panel_.get(), placeAgain);
    placeAgain();
    panel_->show();
}

void ManualPasteHintWindowController::place(const DesktopWindow& agent, const std::optional<QRect>& field) const {
    const QScreen* const screen = screenOf(field.value_or(agent.frame));
    if (!screen) return;
    const auto converted = field ? std::optional(inWindowCoordinates(*field, *screen)) : std::nullopt;
    const QRect window = inWindowCoordinates(agent.frame, *screen);
    panel_->setGeometry(showFile_ ? pasteHintBesideBrowser(window, freeArea(*screen))
                                  : pasteHintPlace(converted, window, freeArea(*screen)));
}
