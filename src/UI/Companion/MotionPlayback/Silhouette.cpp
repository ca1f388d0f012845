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
    std::vector<int> columns;
    columns.reserve(static_cast<std::size_t>(size.width()));
    for (int x = 0; x < size.width(); ++x) columns.push_back(x * picture.width() / size.width());
    std::vector<QRect> parts;
    for (int y = 0; y < size.height(); ++y) {
        const auto* const row =
            reinterpret_cast<const QRgb*>(picture.constScanLine(y * picture.height() / size.height()));
        const auto isVisible = [row](int column) {
            return qAlpha(row[column]) >= OrvelDecodedFrame::leastVisibleAlpha;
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
