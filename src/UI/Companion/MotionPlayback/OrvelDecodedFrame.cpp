#include "UI/Companion/MotionPlayback/OrvelDecodedFrame.h"

OrvelDecodedFrame::OrvelDecodedFrame(QImage image, QString key) : image_(std::move(image)), key_(std::move(key)) {
    QRect bounds;
    for (int row = 0; row < image_.height(); ++row) {
        int first = 0, last = image_.width() - 1;
        while (first <= last && !isVisibleAt(first, row)) ++first;
        while (last >= first && !isVisibleAt(last, row)) --last;
        if (first <= last) bounds |= QRect(QPoint(first, row), QPoint(last, row));
    }
    const QSizeF size = image_.size();
    if (bounds.isEmpty()) return;
    opaqueBounds_ = QRectF(bounds.x() / size.width(), bounds.y() / size.height(), bounds.width() / size.width(),
                           bounds.height() / size.height());
}

bool OrvelDecodedFrame::contains(double x, double y) const {
    if (!(x >= 0 && x < 1 && y >= 0 && y < 1) || image_.isNull()) return false;
    return isVisibleAt(static_cast<int>(x * image_.width()), static_cast<int>(y * image_.height()));
}
