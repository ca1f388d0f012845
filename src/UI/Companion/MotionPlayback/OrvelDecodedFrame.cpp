#include "UI/Companion/MotionPlayback/OrvelDecodedFrame.h"

#include <algorithm>

OrvelDecodedFrame::OrvelDecodedFrame(QImage image, QString key) : image_(std::move(image)), key_(std::move(key)) {
    alpha_.reserve(static_cast<std::size_t>(image_.width()) * static_cast<std::size_t>(image_.height()));
    QRect bounds;
    for (int row = 0; row < image_.height(); ++row) {
        const auto* const pixels = reinterpret_cast<const QRgb*>(image_.constScanLine(row));
        std::transform(pixels, pixels + image_.width(), std::back_inserter(alpha_),
                       [](QRgb pixel) { return static_cast<quint8>(qAlpha(pixel)); });
        int first = 0, last = image_.width() - 1;
        while (first <= last && alphaAt(first, row) < leastVisibleAlpha) ++first;
        while (last >= first && alphaAt(last, row) < leastVisibleAlpha) --last;
        if (first <= last) bounds |= QRect(QPoint(first, row), QPoint(last, row));
    }
    const QSizeF size = image_.size();
    if (bounds.isEmpty()) return;
    opaqueBounds_ = QRectF(bounds.x() / size.width(), bounds.y() / size.height(), bounds.width() / size.width(),
                           bounds.height() / size.height());
}

bool OrvelDecodedFrame::contains(double x, double y) const {
    if (!(x >= 0 && x < 1 && y >= 0 && y < 1) || image_.isNull()) return false;
    return alphaAt(static_cast<int>(x * image_.width()), static_cast<int>(y * image_.height())) >= leastVisibleAlpha;
}
