#pragma once

#include <QImage>
#include <QRectF>

/// A picture that is ready to be drawn, and where the character is in it.
class OrvelDecodedFrame {
  public:
    /// From here on, a pixel counts as part of the character.
    static constexpr int leastVisibleAlpha = 18;

    OrvelDecodedFrame(QImage image, QString key);

    const QImage& image() const { return image_; }
    /// What the store keeps it under.
    const QString& key() const { return key_; }
    /// Around all that can be seen, as parts of the picture's width and height; empty when nothing can.
    QRectF opaqueBounds() const { return opaqueBounds_; }
    /// Whether something can be seen at this place, given as parts of the width and height.
    bool contains(double x, double y) const;

    qint64 byteSize() const { return image_.sizeInBytes(); }

  private:
    bool isVisibleAt(int column, int row) const {
        return qAlpha(reinterpret_cast<const QRgb*>(image_.constScanLine(row))[column]) >= leastVisibleAlpha;
    }

    QImage image_;
    QString key_;
    QRectF opaqueBounds_;
};
