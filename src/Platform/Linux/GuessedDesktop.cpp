#include "Platform/Linux/GuessedDesktop.h"

#include <QTransform>
#include <QVector3D>

#include <span>
#include <vector>

namespace {

QVector3D meanColor(const QRegion& region, const QImage& screen, QVector3D otherwise) {
    QVector3D sum;
    float count = 0;
    for (const QRect& part : region) {
        const QImage pixels = screen.copy(part).convertToFormat(QImage::Format_RGB32);
        for (int y = 0; y < pixels.height(); ++y) {
            const std::span line(reinterpret_cast<const QRgb*>(pixels.constScanLine(y)), std::size_t(pixels.width()));
            for (const QRgb color : line) sum += QVector3D(qRed(color), qGreen(color), qBlue(color));
        }
        count += float(pixels.width()) * float(pixels.height());
    }
    return count == 0 ? otherwise : sum / count;
}

}  // namespace

QBrush guessedDesktop(const QRect& area, const QRegion& windows, const QImage& screen) {
    if (area.isEmpty()) return Qt::black;
    constexpr int depth = 4, length = 32;
    const QRegion around = QRegion(area.adjusted(-depth, -depth, depth, depth)) & screen.rect();
    const QRegion beside = around - area - windows;
    const QVector3D usual = meanColor(beside, screen, {});
    const auto colorIn = [&](const QRect& part) { return meanColor(beside & part, screen, usual); };

    const int columns = area.width() / length + 1, rows = area.height() / length + 1;
    std::vector<QVector3D> above, below;
    for (int column = 0; column < columns; ++column) {
        const int x = area.x() + column * length;
        above.push_back(colorIn({x, area.y() - depth, length, depth}));
        below.push_back(colorIn({x, area.bottom() + 1, length, depth}));
    }
    QImage colors(columns, rows, QImage::Format_RGB32);
    for (int row = 0; row < rows; ++row) {
        const int y = area.y() + row * length;
        const QVector3D left = colorIn({area.x() - depth, y, depth, length});
        const QVector3D right = colorIn({area.right() + 1, y, depth, length});
        for (int column = 0; column < columns; ++column) {
            QVector3D sum;
            float weights = 0;
            const auto add = [&](QVector3D color, int distance) {
                sum += color / float(distance);
                weights += 1 / float(distance);
            };
            add(left, column + 1);
            add(right, columns - column);
            add(above[column], row + 1);
            add(below[column], rows - row);
            const QVector3D color = sum / weights;
            colors.setPixel(column, row, qRgb(int(color.x()), int(color.y()), int(color.z())));
        }
    }
    QBrush brush(colors.scaled(area.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    brush.setTransform(QTransform::fromTranslate(area.x(), area.y()));
    return brush;
}
