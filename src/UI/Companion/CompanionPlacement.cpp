#include "UI/Companion/CompanionPlacement.h"

#include "Core/Error.h"
#include "Platform/FreeArea.h"
#include "Platform/Settings.h"

#include <QGuiApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QScreen>

#include <algorithm>
#include <cmath>

namespace {

const QString placementKey = QStringLiteral("OrvelCompanion.halfBodyOrigin.v2");

int mainHeight() {
    return QGuiApplication::primaryScreen() ? QGuiApplication::primaryScreen()->geometry().height() : 0;
}

qint64 distance(const QRect& area, QPoint point) {
    const QPoint nearest(std::clamp(point.x(), area.left(), area.right()),
                         std::clamp(point.y(), area.top(), area.bottom()));
    const QPoint way = point - nearest;
    return qint64(way.x()) * way.x() + qint64(way.y()) * way.y();
}

}  // namespace

CompanionPlacement::Areas CompanionPlacement::freeAreas() {
    Areas areas;
    for (const QScreen* screen : QGuiApplication::screens()) areas.push_back(freeArea(*screen));
    return areas;
}

QSize CompanionPlacement::characterSize(const QRect& area) {
    constexpr QSizeF size(336, 504);
    return (size * std::min({1.0, 0.48 * area.width() / size.width(), 0.72 * area.height() / size.height()})).toSize();
}

std::optional<QRect> CompanionPlacement::bestArea(const Areas& areas, const QRect& panel) {
    if (areas.empty()) return std::nullopt;
    const auto shared = [&](const QRect& area) {
        const QRect common = area & panel;
        return qint64(common.width()) * common.height();
    };
    const QRect best = *std::ranges::max_element(areas, {}, shared);
    if (shared(best) > 0) return best;
    return *std::ranges::min_element(areas, {}, [&](const QRect& area) { return distance(area, panel.center()); });
}

QRect CompanionPlacement::clamped(QRect panel, const QRect& area) {
    panel.moveLeft(std::max(area.left(), std::min(panel.left(), area.right() + 1 - panel.width())));
    panel.moveTop(std::min(area.bottom() + 1 - panel.height(), std::max(panel.top(), area.top())));
    return panel;
}

QPoint CompanionPlacement::lowerLeft(const Settings& settings) {
    const auto stored = settings.value<QByteArray>(placementKey);
    const QJsonObject origin = QJsonDocument::fromJson(stored.value_or(QByteArray())).object();
    const double x = origin[u"x"].toDouble(NAN), y = origin[u"y"].toDouble(NAN);
    constexpr double farthest = 1e6;  // beyond any desktop
    const bool isSensible = std::abs(x) < farthest && std::abs(y) < farthest;
    return isSensible ? QPoint(qRound(x), mainHeight() - qRound(y)) : QPoint(100, mainHeight() - 100);
}

void CompanionPlacement::saveLowerLeft(Settings& settings, QPoint corner) {
    const QJsonObject origin{{QStringLiteral("x"), corner.x()}, {QStringLiteral("y"), mainHeight() - corner.y()}};
    try {
        settings.set(placementKey, QJsonDocument(origin).toJson(QJsonDocument::Compact));
    } catch (const Error& error) {
        qWarning("The companion's place is not kept: %s", error.what());
    }
}
