#include "UI/Companion/DesktopMotion/IdlePlacement.h"

#include "Platform/Settings.h"
#include "UI/Companion/CompanionPlacement.h"

#include <algorithm>
#include <cmath>

namespace {

const QString placementKey = QStringLiteral("OrvelCompanion.idleBadgePlacement.v1");
const QString originKey = QStringLiteral("OrvelCompanion.halfBodyOrigin.v2");

constexpr QSizeF baseSize(336, 504);
constexpr QSizeF collapsedSize(24, 56);
constexpr QSizeF badgeSize(84, 112);

/// The free character's lower left corner, measured upwards.
struct Origin {
    double x = 100;
    double y = 100;

    void describe(JsonMembers& json) {
        json.member("x", x);
        json.member("y", y);
    }
};

template <typename Record>
std::optional<Record> stored(const Settings& settings, const QString& key) {
    const auto value = settings.value<QByteArray>(key);
    if (!value) return std::nullopt;
    try {
        return fromJson<Record>(*value);
    } catch (const JsonError& error) {
        qWarning("The character's place is forgotten: %s", error.what());
        return std::nullopt;
    }
}

/// Where something of this height lies in the area: 0 at the bottom, 1 at the top.
double relativeHeight(double top, double height, const QRectF& area) {
    const double value = (area.bottom() - height - top) / std::max(area.height() - height, 1.0);
    return std::isfinite(value) ? std::clamp(value, 0.0, 1.0) : 0.5;
}

double distance(QPointF point, const QRectF& rect) {
    return std::hypot(std::max({0.0, rect.left() - point.x(), point.x() - rect.right()}),
                      std::max({0.0, rect.top() - point.y(), point.y() - rect.bottom()}));
}

}  // namespace

IdlePlacement::IdlePlacement(Settings& settings, Screens screens) : settings_(settings), screens_(std::move(screens)) {
    restore();
}

QSizeF IdlePlacement::characterSize(const Screen& screen) {
    return CompanionPlacement::characterSize(screen.usable.toRect());
}

QSizeF IdlePlacement::size(Presentation presentation, const Screen& screen) {
    if (presentation == Presentation::collapsed) return collapsedSize;
    return presentation == Presentation::badge ? badgeSize : characterSize(screen);
}

const IdlePlacement::Screen& IdlePlacement::screenAt(QPointF point, const Screen& otherwise) const {
    const auto found = std::ranges::find_if(screens_, [&](const Screen& s) { return s.frame.contains(point); });
    return found == screens_.end() ? otherwise : *found;
}

const IdlePlacement::Screen& IdlePlacement::screen() const {
    if (dock_.placement) {
        const auto found = std::ranges::find(screens_, dock_.placement->screenID, &Screen::id);
        return found == screens_.end() ? screens_.front() : *found;
    }
    const QPointF middle = foot_ + QPointF(baseSize.width(), -baseSize.height()) / 2;
    return screenAt(middle, screens_.front());
}

QRectF IdlePlacement::frame(Presentation presentation) const {
    const Screen& on = screen();
    const QRectF& area = on.usable;
    QRectF frame({}, size(presentation, on));
    if (!dock_.placement) {
        frame.moveBottomLeft(foot_);
        return frame;
    }
    frame.moveLeft(dock_.placement->side == Side::right ? area.right() - frame.width() : area.left());
    frame.moveBottom(area.bottom() - dock_.placement->relativeHeight * (area.height() - frame.height()));
    return frame;
}

void IdlePlacement::dockAt(const Screen& screen, Side side, double relativeHeight) {
    dock_ = {.placement = OrvelIdleDockState::Placement{screen.id, side, relativeHeight},
             .presentation = Presentation::collapsed};
}

void IdlePlacement::standAt(QPointF foot, const Screen& screen) {
    const QRectF& area = screen.usable;
    const QSizeF size = characterSize(screen);
    foot_ = {std::min(area.right() - size.width(), std::max(foot.x(), area.left())),
             std::max(area.top() + size.height(), std::min(foot.y(), area.bottom()))};
}

void IdlePlacement::drag(QPointF origin, QRectF body, QPointF pointer) {
    const Screen& on = screenAt(pointer, screen());
    if (std::exchange(draggedOn_, on.id) != on.id) previewedSide_.reset();
    previewedSide_ = OrvelIdleDockState::dragPreviewSide(body.left() - on.usable.left(),
                                                         on.usable.right() - body.right(), previewedSide_);
    const QSizeF size = characterSize(on);
    foot_ = origin + QPointF(0, size.height());
    if (previewedSide_) {
        const double top = origin.y() + (size.height() - collapsedSize.height()) / 2;
        dockAt(on, *previewedSide_, relativeHeight(top, collapsedSize.height(), on.usable));
    } else {
        dock_ = {};
    }
}

void IdlePlacement::endDrag() {
    standAt(foot_, screen());
    previewedSide_.reset();
    draggedOn_.clear();
    save();
}

void IdlePlacement::dropBadge(const QRectF& badge) {
    const Screen& on = screenAt(badge.center(), screen());
    const QRectF& area = on.usable;
    if (const auto side = OrvelIdleDockState::snapSide(std::abs(badge.left() - area.left()),
                                                       std::abs(area.right() - badge.right()))) {
        dockAt(on, *side, relativeHeight(badge.center().y(), 0, area));
    } else {
        const QSizeF size = characterSize(on);
        dock_ = {};
        standAt(badge.center() + QPointF(-size.width(), size.height()) / 2, on);
    }
    save();
}

void IdlePlacement::open() {
    if (dock_.placement) dock_.presentation = Presentation::character;
    dock_.deadline.reset();
}

bool IdlePlacement::follow(QPointF pointer, bool isInteracting, double now) {
    constexpr double near = 44, far = 68, patience = 2;
    if (!dock_.placement) return false;
    if (isInteracting) {
        dock_.deadline.reset();
        return false;
    }
    const Presentation before = dock_.presentation;
    const double away = distance(pointer, frame());
    if (before == Presentation::collapsed && away <= near) dock_.presentation = Presentation::badge;
    if (before == Presentation::badge && away > far) dock_.presentation = Presentation::collapsed;
    if (before == Presentation::character) {
        if (away == 0) {
            dock_.deadline.reset();
        } else if (!dock_.deadline) {
            dock_.deadline = now + patience;
        } else if (now >= *dock_.deadline) {
            dock_.presentation = Presentation::collapsed;
            dock_.deadline.reset();
        }
    }
    return dock_.presentation != before;
}

void IdlePlacement::setScreens(Screens screens) {
    if (screens.empty()) return;
    screens_ = std::move(screens);
    const bool wasOpen = dock_.presentation == Presentation::character;
    QStringList ids;
    for (const Screen& screen : screens_) ids += screen.id;
    dock_.restore(dock_.placement, ids);
    if (wasOpen) open();
    standAt(foot_, screen());
}

void IdlePlacement::save() const {
    try {
        if (dock_.placement) {
            settings_.set(placementKey, writeJson(toJson(*dock_.placement)));
            return;
        }
        settings_.remove(placementKey);
        settings_.set(originKey, writeJson(toJson(Origin{foot_.x(), screens_.front().frame.height() - foot_.y()})));
    } catch (const Error& error) {
        qWarning("The character will not stand here next time: %s", error.what());
    }
}

void IdlePlacement::restore() {
    const Origin origin = stored<Origin>(settings_, originKey).value_or(Origin());
    foot_ = {origin.x, screens_.front().frame.height() - origin.y};
    dock_.placement = stored<OrvelIdleDockState::Placement>(settings_, placementKey);
    setScreens(screens_);
}
