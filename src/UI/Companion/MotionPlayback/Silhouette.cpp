#include "UI/Companion/MotionPlayback/Silhouette.h"

#include "UI/Companion/MotionPlayback/OrvelDecodedFrame.h"

#include <algorithm>
#include <span>
#include <vector>

void Silhouette::makeSolid(QImage& picture) {
    for (int y = 0; y < picture.height(); ++y) {
        auto* const row = reinterpret_cast<QRgb*>(picture.scanLine(y));
        for (QRgb& pixel : std::span(row, static_cast<std::size_t>(picture.width()))) {
            if (qAlpha(pixel) == 255) continue;
            pixel = qAlpha(pixel) < 128 ? 0 : qUnpremultiply(pixel) | 0xFF00'0000;
        }
    }
}

QRegion Silhouette::outline(const QImage& picture, QSize size) {
    // Where there are several pixels to a point, all of them must be seen: a window that is cut to the outline is black
    // where nothing is drawn. Those at its corners tell.
    const auto pixelsOf = [](int point, int points, int pixels) {
        return std::pair(point * pixels / points, ((point + 1) * pixels - 1) / points);
    };
    std::vector<std::pair<int, int>> columns;
    columns.reserve(static_cast<std::size_t>(size.width()));
    for (int x = 0; x < size.width(); ++x) columns.push_back(pixelsOf(x, size.width(), picture.width()));
    std::vector<QRect> parts;
    for (int y = 0; y < size.height(); ++y) {
        const auto [top, bottom] = pixelsOf(y, size.height(), picture.height());
        const auto* const upper = reinterpret_cast<const QRgb*>(picture.constScanLine(top));
        const auto* const lower = reinterpret_cast<const QRgb*>(picture.constScanLine(bottom));
        const auto isVisible = [upper, lower](std::pair<int, int> pixels) {
            const auto [left, right] = pixels;
            return std::min({qAlpha(upper[left]), qAlpha(upper[right]), qAlpha(lower[left]), qAlpha(lower[right])}) >=
                   OrvelDecodedFrame::leastVisibleAlpha;
        };
        for (auto start = columns.begin(); start != columns.end();) {
            start = std::find_if(start, columns.end(), isVisible);
            const auto end = std::find_if_not(start, columns.end(), isVisible);
            if (end != start) {
                parts.emplace_back(static_cast<int>(start - columns.begin()), y, static_cast<int>(end - start), 1);
            }
            start = end;
        }
    }
    QRegion region;
    region.setRects(parts.data(), static_cast<int>(parts.size()));
    return region;
}
