#include "UI/Companion/FigurePlacement.h"

#include "Platform/Settings.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

const QString placementKey = QStringLiteral("OrvelCompanion.idleBadgePlacement.v1");
const QString originKey = QStringLiteral("OrvelCompanion.halfBodyOrigin.v2");

constexpr QSizeF largestFigure(336, 504);
constexpr QSizeF collapsedSize(24, 56);
constexpr QSizeF badgeSize(84, 112);
constexpr QSizeF recordingSize(160, 74);

/// The free figure's lower left corner, measured upwards from that of the main screen.
struct Origin {
    double x = 100;
    double y = 100;

    void describe(JsonMembers& json) {
        json.member("x", x);
        json.member("y", y);
    }
    bool isSensible() const {
        constexpr double farthest = 1e6;  // beyond any desktop
        return std::abs(x) < farthest && std::abs(y) < farthest;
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

QSizeF figureSizeOn(const QRectF& area) {
    const double scale =
        std::min({1.0, 0.48 * area.width() / largestFigure.width(), 0.72 * area.height() / largestFigure.height()});
    return (largestFigure * scale).toSize();
}

/// Where something of this height lies in the area: 0 at the bottom, 1 at the top.
double relativeHeight(double top, double height, const QRectF& area) {
    const double value = (area.bottom() - height - top) / std::max(area.height() - height, 1.0);
    return std::isfinite(value) ? std::clamp(value, 0.0, 1.0) : 0.5;
}

/// Moved into the area; what is too large keeps its left and lower edges in there.
QRectF clamped(QRectF frame, const QRectF& area) {
    frame.moveLeft(std::max(area.left(), std::min(frame.left(), area.right() - frame.width())));
    frame.moveBottom(std::min(area.bottom(), std::max(frame.bottom(), area.top() + frame.height())));
    return frame;
}

QRectF docked(QSizeF size, const OrvelIdleDockState::Placement& place, const QRectF& area) {
    QRectF frame({}, size);
    frame.moveLeft(place.side == OrvelIdleDockState::Side::right ? area.right() - size.width() : area.left());
    frame.moveBottom(area.bottom() - place.relativeHeight * (area.height() - size.height()));
    return frame;
}

double distance(QPointF point, const QRectF& rect) {
    return std::hypot(std::max({0.0, rect.left() - point.x(), point.x() - rect.right()}),
                      std::max({0.0, rect.top() - point.y(), point.y() - rect.bottom()}));
}

/// Many makers give all their monitors one serial number. Only these are known by their plugs, so that any other stays
/// what it is when it is plugged in elsewhere.
FigurePlacement::Screens toldApart(FigurePlacement::Screens screens) {
    std::map<QString, int> counts;
    for (const auto& screen : screens) ++counts[screen.id];
    for (auto& screen : screens) {
        if (counts[screen.id] > 1) screen.id += u'-' + screen.output;
    }
    return screens;
}

/// Whether that is how this screen was called beside others, or is called alone.
bool isWithOrWithoutOutput(const QString& id, const FigurePlacement::Screen& screen) {
    const QString end = u'-' + screen.output;
    return id == screen.id + end || id + end == screen.id;
}

}  // namespace

FigurePlacement::FigurePlacement(Settings& settings, Screens screens)
    : settings_(settings), screens_(toldApart(std::move(screens))) {
    restore();
}

const FigurePlacement::Screen& FigurePlacement::screenNamed(const QString& id) const {
    const auto found = std::ranges::find(screens_, id, &Screen::id);
    return found == screens_.end() ? screens_.front() : *found;
}

const FigurePlacement::Screen& FigurePlacement::screenAt(QPointF point) const {
    return *std::ranges::min_element(screens_, {}, [&](const Screen& s) { return distance(point, s.frame); });
}

/// The one that has most of it, else the nearest.
const FigurePlacement::Screen& FigurePlacement::screenOf(const QRectF& frame) const {
    const auto shared = [&](const Screen& screen) {
        const QRectF common = screen.frame & frame;
        return common.width() * common.height();
    };
    const Screen& best = *std::ranges::max_element(screens_, {}, shared);
    return shared(best) > 0 ? best : screenAt(frame.center());
}

const FigurePlacement::Screen& FigurePlacement::screen() const {
    if (held_ && held_->hasMoved) return screenNamed(held_->screen);
    if (isRecording_ && recording_) return screenNamed(recording_->screenID);
    if (dock_.placement) return screenNamed(dock_.placement->screenID);
    return screenOf({foot_ - QPointF(0, largestFigure.height()), largestFigure});
}

QSizeF FigurePlacement::figureSize() const { return held_ ? held_->figure : figureSizeOn(screen().usable); }

bool FigurePlacement::showsFigure() const {
    return !isRecording_ && dock_.presentation != Presentation::collapsed && dock_.presentation != Presentation::badge;
}

FigurePlacement::Side FigurePlacement::side() const {
    const auto& placement = isRecording_ ? recording_ : dock_.placement;
    return placement ? placement->side : Side::right;
}

QSizeF FigurePlacement::size() const {
    if (isRecording_) return recordingSize;
    if (dock_.presentation == Presentation::collapsed) return collapsedSize;
    return dock_.presentation == Presentation::badge ? badgeSize : figureSize();
}

QRectF FigurePlacement::frame() const {
    const auto& placement = isRecording_ ? recording_ : dock_.placement;
    const bool isCarried = held_ && held_->hasMoved && (isRecording_ || !placement);
    if (isCarried) return held_->carried;
    if (placement) return docked(size(), *placement, screen().usable);
    QRectF frame({}, size());
    frame.moveBottomLeft(foot_);
    return frame;
}

void FigurePlacement::setRecording(bool isRecording, QPointF pointer) {
    isRecording_ = isRecording;
    if (isRecording && !recording_) recording_ = {screenAt(pointer).id, Side::right, 0.5};
}

void FigurePlacement::standAt(QPointF foot, const Screen& screen) {
    QRectF frame({}, figureSizeOn(screen.usable));
    frame.moveBottomLeft(foot);
    foot_ = clamped(frame, screen.usable).bottomLeft();
}

void FigurePlacement::lift(const QRectF& frame, const QRectF& body) {
    const auto held = showsFigure() ? std::nullopt : std::optional(side());  // by its edge
    held_ = Held{.frame = frame, .body = body, .figure = figureSize(), .previewedSide = held, .screen = screen().id};
}

void FigurePlacement::carry(QPointF way, QPointF pointer) {
    if (!held_) return;
    const Screen& on = screenAt(pointer);
    held_->hasMoved = true;
    if (std::exchange(held_->screen, on.id) != on.id) held_->previewedSide.reset();
    held_->carried = QRectF({}, isRecording_ ? recordingSize : held_->figure);
    held_->carried.moveCenter(held_->frame.center() + way);
    if (isRecording_) return;

    const QRectF body = held_->body.translated(way);
    held_->previewedSide = OrvelIdleDockState::dragPreviewSide(body.left() - on.usable.left(),
                                                               on.usable.right() - body.right(), held_->previewedSide);
    dock_ = {};
    if (held_->previewedSide && !isBetweenScreens(*held_->previewedSide, pointer)) dock(*held_);
}

/// Where the screens meet, the figure is often just carried across.
bool FigurePlacement::isBetweenScreens(Side side, QPointF pointer) const {
    const QRectF& frame = screen().frame;
    const QPointF beyond(side == Side::left ? frame.left() - 1 : frame.right() + 1, pointer.y());
    return std::ranges::any_of(screens_, [&](const Screen& other) { return other.frame.contains(beyond); });
}

/// At the previewed edge, if there is one.
void FigurePlacement::dock(const Held& held) {
    if (!held.previewedSide) return;
    const double top = held.carried.center().y() - collapsedSize.height() / 2;
    const double height = relativeHeight(top, collapsedSize.height(), screenNamed(held.screen).usable);
    dock_ = {.placement = OrvelIdleDockState::Placement{held.screen, *held.previewedSide, height},
             .presentation = Presentation::collapsed};
}

void FigurePlacement::putDown() {
    const auto held = std::exchange(held_, std::nullopt);
    if (!held) return;
    if (!held->hasMoved) {
        if (held->haveScreensChanged) restoreAsItWas();
        return;
    }
    const Screen& on = screenNamed(held->screen);
    const QRectF& area = on.usable;
    if (isRecording_) {
        const Side nearer = held->carried.center().x() > area.center().x() ? Side::right : Side::left;
        recording_ = {on.id, nearer, relativeHeight(held->carried.top(), recordingSize.height(), area)};
        return;
    }
    dock(*held);
    if (!dock_.placement) standAt(held->carried.bottomLeft(), on);
    save();
}

void FigurePlacement::open() {
    if (dock_.placement) dock_.presentation = Presentation::character;
    dock_.deadline.reset();
}

bool FigurePlacement::follow(QPointF pointer, Hand hand, double now) {
    constexpr double near = 44, far = 68, patience = 2, tremor = 3, restBefore = 0.15;
    if (!isDocked()) return false;
    if (hand == Hand::here || held_) {
        dock_.deadline.reset();
        return false;
    }
    const double away = distance(pointer, frame());
    if (hand == Hand::elsewhere) {
        if (away > 0) isBusyBeside_ = true;
        return false;
    }
    if (away > far) isBusyBeside_ = false;
    const QPointF moved = pointer - rest_.place;
    if (std::hypot(moved.x(), moved.y()) > tremor) rest_ = {pointer, now};

    const Presentation before = dock_.presentation;
    // It may lie on a scrollbar: whoever is on the way past, or has just used that, shall not take hold of the badge.
    const bool isCalled = away <= near && !isBusyBeside_ && now - rest_.since >= restBefore;
    if (before == Presentation::collapsed && isCalled) dock_.presentation = Presentation::badge;
    if (before == Presentation::badge && (away > far || isBusyBeside_)) dock_.presentation = Presentation::collapsed;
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

void FigurePlacement::setScreens(Screens screens) {
    if (screens.empty()) return;
    screens_ = toldApart(std::move(screens));
    if (held_) {
        held_->haveScreensChanged = true;  // it is put down on one of them
    } else {
        restoreAsItWas();
    }
}

void FigurePlacement::restoreAsItWas() {
    const bool wasOpen = dock_.presentation == Presentation::character;
    restore();
    if (wasOpen) open();
}

void FigurePlacement::save() {
    try {
        isSaved_ = false;
        if (dock_.placement) {
            settings_.set(placementKey, writeJson(toJson(*dock_.placement)));
        } else {
            settings_.remove(placementKey);
            const double height = screens_.front().frame.height();
            settings_.set(originKey, writeJson(toJson(Origin{foot_.x(), height - foot_.y()})));
        }
        isSaved_ = true;
    } catch (const Error& error) {
        qWarning("The character will not stand here next time: %s", error.what());
    }
}

void FigurePlacement::restore() {
    if (isSaved_) {  // else what is known here is newer
        Origin origin = stored<Origin>(settings_, originKey).value_or(Origin());
        if (!origin.isSensible()) origin = {};
        foot_ = {origin.x, screens_.front().frame.height() - origin.y};
        dock_.placement = stored<OrvelIdleDockState::Placement>(settings_, placementKey);
    }
    QStringList ids;
    for (const Screen& screen : screens_) {
        ids += screen.id;
        // An equal one may have come or gone since.
        if (dock_.placement && isWithOrWithoutOutput(dock_.placement->screenID, screen)) {
            dock_.placement->screenID = screen.id;
        }
    }
    dock_.restore(dock_.placement, ids);
    if (!dock_.placement) standAt(foot_, screen());
}
