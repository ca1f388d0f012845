#include "UI/Welcome/AppTypography.h"

#include <QCoreApplication>
#include <QFile>
#include <QFontDatabase>
#include <QGuiApplication>

#include <array>

namespace {

QString registered(const QString& file) {
    const QString path = QCoreApplication::applicationDirPath() + u'/' + file + QStringLiteral(".ttf");
    if (!QFile::exists(path)) return {};
    return QFontDatabase::applicationFontFamilies(QFontDatabase::addApplicationFont(path)).value(0);
}

/// The one in use is also among the packages that the application depends on, under another name: on a Chinese desktop
/// under its Chinese one.
QString wenkai() {
    const QString own = registered(QStringLiteral("LXGWWenKaiLite-Regular"));
    if (!own.isEmpty()) return own;
    for (const QString& packaged : {QStringLiteral("LXGW WenKai"), QStringLiteral("霞鹜文楷")}) {
        if (QFontDatabase::hasFamily(packaged)) return packaged;
    }
    return {};
}

/// The candidate's family; empty when its file is missing, also if a font of the same name is installed.
const QString& family(AppTypography::WhiteboardFontCandidate candidate) {
    static const std::array families{
        wenkai(),
        registered(QStringLiteral("FontPlayground/Xiaolai-Regular")),
        registered(QStringLiteral("FontPlayground/Yozai-Regular")),
        registered(QStringLiteral("FontPlayground/LXGWMarkerGothic-Regular")),
    };
    return families.at(candidate);
}

QFont sized(const QString& family, qreal size, bool isBold) {
    // Not made from the application's font: the name of its style would count more than the weight.
    QFont font(family.isEmpty() ? QGuiApplication::font().family() : family);
    font.setPixelSize(qRound(size));
    font.setBold(isBold);
    return font;
}

}  // namespace

QFont AppTypography::welcomeBoardFont(qreal size, bool isBold) {
    constexpr qreal bodySize = 13;
    constexpr qreal handwriting = 0.95;
    return previewFont(Wenkai, isLoaded(Wenkai) ? size * handwriting : bodySize, isBold);
}

bool AppTypography::isLoaded(WhiteboardFontCandidate candidate) { return !family(candidate).isEmpty(); }

bool AppTypography::hasChoice() { return isLoaded(Xiaolai) || isLoaded(Yozai) || isLoaded(Marker); }

QFont AppTypography::previewFont(WhiteboardFontCandidate candidate, qreal size, bool isBold) {
    constexpr qreal pixels = 14.0 / 13;  // the same text is as large as on the system for which the sizes were chosen
    return sized(family(candidate), size * pixels, isBold);
}
