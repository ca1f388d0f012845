#include "UI/Shell/WorkbenchMemory.h"

#include "App/AppModel.h"
#include "Core/Json/JsonRecord.h"
#include "Platform/FreeArea.h"

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>
#include <utility>

namespace {

const QString key = QStringLiteral("brivanta.workbench.v1");

struct Workbench {
    int x = 0;
    int y = 0;
    int width = 0;  ///< 0 before the first window
    int height = 0;
    bool isMaximized = false;
    std::optional<QUuid> task;

    void describe(JsonMembers& json) {
        json.member("x", x);
        json.member("y", y);
        json.member("width", width);
        json.member("height", height);
        json.member("isMaximized", isMaximized);
        json.member("task", task);
    }
};

Workbench stored(const Settings& settings) {
    try {
        return fromJson<Workbench>(settings.value<QByteArray>(key).value_or(QByteArray()));
    } catch (const JsonError&) {
        return {};
    }
}

/// What a window can fill of a screen below its title.
QRect roomOn(const QScreen& screen) {
    constexpr int title = 40;
    return freeArea(screen).adjusted(0, 0, 0, -title);
}

/// Whether the user could take hold of a window there: its title is on a screen, with enough of it to grasp.
bool isReachable(const QRect& frame) {
    const QRect title(frame.topLeft(), QSize(frame.width(), 30));
    return std::ranges::any_of(QGuiApplication::screens(), [&](const QScreen* screen) {
        const QRect seen = screen->availableGeometry() & title;
        return seen.width() >= 100 && seen.height() >= 20;
    });
}

}  // namespace

WorkbenchMemory::WorkbenchMemory(AppModel& model) : model_(model) {
    const std::optional<QUuid> task = stored(model.settings()).task;
    if (task && model.tasks().find(*task)) model.selection()->selectOnly(*task);
    storing_.setSingleShot(true);
    storing_.setInterval(500);  // nobody writes a file for each step of a drag
    connect(&storing_, &QTimer::timeout, this, &WorkbenchMemory::store);
    connect(model.selection(), &WorkbenchSelection::changed, &storing_, qOverload<>(&QTimer::start));
    // At once: if the program is killed, the user's last words shall not seem lost.
    connect(model.revisions(), &RevisionFlow::shownTaskRevised, this, &WorkbenchMemory::store);
    connect(&model, &AppModel::readyToQuit, this, &WorkbenchMemory::store);
    connect(&model, &AppModel::readyToRestart, this, &WorkbenchMemory::store);
}

void WorkbenchMemory::restore(QWindow& window) {
    window_ = &window;
    const Workbench last = stored(model_.settings());
    frame_ = QRect(last.x, last.y, last.width, last.height);
    const bool isKnown = !frame_.isEmpty();
    const QPoint place = isKnown ? QPoint(frame_.center().x(), frame_.y()) : QCursor::pos();
    const QScreen* const screen = QGuiApplication::screenAt(place);
    const QRect room = roomOn(screen ? *screen : *window.screen());
    if (!isKnown) {  // window managers would put it into a corner, to leave the first meeting in sight
        frame_.setSize(window.size().boundedTo(room.size()));
        frame_.moveCenter(room.center());
    }
    least_ = window.minimumSize();
    scale_ = window.devicePixelRatio();
    fitInto(room);
    window.resize(frame_.size());
    if (isReachable(frame_)) window.setFramePosition(frame_.topLeft());
    if (last.isMaximized) filling_ = Qt::WindowMaximized;
    for (const auto signal : {&QWindow::xChanged, &QWindow::yChanged, &QWindow::widthChanged, &QWindow::heightChanged})
        connect(&window, signal, &storing_, qOverload<>(&QTimer::start));
    connect(&window, &QWindow::windowStateChanged, &storing_, qOverload<>(&QTimer::start));
    connect(&window, &QWindow::visibleChanged, this, [this](bool isVisible) {
        if (isVisible) {
            putBack();
        } else {
            remember();
        }
    });
    connect(&screens_, &ScreenChanges::changed, this, &WorkbenchMemory::followScale);
}

void WorkbenchMemory::fitInto(const QRect& room) {
    window_->setMinimumSize(least_.boundedTo(room.size()));
    frame_.setSize(frame_.size().boundedTo(room.size()).expandedTo(window_->minimumSize()));
    if (!isReachable(frame_)) return;
    const QPoint end = room.bottomRight() + QPoint(1, 1) - QPoint(frame_.width(), frame_.height());
    frame_.moveTo(std::clamp(frame_.x(), room.x(), end.x()), std::clamp(frame_.y(), room.y(), end.y()));
}

void WorkbenchMemory::followScale() {
    if (!window_) return;
    // The desktop's panels take their new size a moment later.
    constexpr std::chrono::seconds untilPanelsFollow(2);
    const qreal scale = window_->devicePixelRatio();
    if (std::exchange(scale_, scale) != scale) {
        fitting_ = QDeadlineTimer(untilPanelsFollow);
    } else if (fitting_.hasExpired()) {
        return;
    }
    fitInto(roomOn(*window_->screen()));
    // The toolkit has left it as large as it was, and draws only as much of it as before.
    if (window_->isVisible() && filling_ == Qt::WindowNoState) putBack();
}

void WorkbenchMemory::putBack() {
    hasSettled_ = false;
    storing_.start();
    // The window manager forgets it of a closed window.
    window_->setWindowStates(filling_ | (window_->windowStates() & Qt::WindowMinimized));
    if (frame_.isEmpty()) return;
    // Also for one that fills the screen: it returns to that when it no longer does.
    window_->resize(frame_.size());
    // A window that was closed would come back lower by the height of its title each time.
    if (isReachable(frame_)) window_->setFramePosition(frame_.topLeft());
}

void WorkbenchMemory::remember() {
    const Qt::WindowStates states = window_->windowStates();
    filling_ = states & ~Qt::WindowMinimized;
    // While a window appears, its place and that of its frame don't fit together.
    if (hasSettled_ && states == Qt::WindowNoState) frame_ = QRect(window_->framePosition(), window_->size());
}

void WorkbenchMemory::store() {
    storing_.stop();
    if (window_ && window_->isVisible()) {
        hasSettled_ = true;
        remember();
    }
    Workbench now{.x = frame_.x(), .y = frame_.y(), .width = frame_.width(), .height = frame_.height()};
    now.isMaximized = filling_.testFlag(Qt::WindowMaximized);
    now.task = model_.selection()->selectedTaskID();
    // It costs nobody anything when it can't be stored.
    ignoringErrors([&] { model_.settings().set(key, writeJson(toJson(now))); });
}
