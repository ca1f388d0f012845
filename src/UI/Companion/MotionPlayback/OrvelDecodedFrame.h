#pragma once

#include <QImage>
#include <QRectF>

#include <vector>

/// A picture that is ready to be drawn, and where the character is in it.
class OrvelDecodedFrame {
  public:
    /// From here on, a pixel counts as part of the character.
    static constexpr int leastVisibleAlpha = 18;

    OrvelDecodedFrame(QImage image, QString key);

    const QImage& image() const { return image_; }
    /// The alpha of each pixel, row by row.
    const std::vector<quint8>& alpha() const { return alpha_; }
    /// What the store keeps it under.
    const QString& key() const { return key_; }
    /// Around all that can be seen, as parts of the picture's width and height; empty when nothing can.
    QRectF opaqueBounds() const { return opaqueBounds_; }
    /// Whether something can be seen at this place, given as parts of the width and height.
    bool contains(double x, double y) const;

    qint64 byteSize() const { return image_.sizeInBytes() + static_cast<qint64>(alpha_.size()); }

  private:
    int alphaAt(int column, int row) const {
        return alpha_[static_cast<std::size_t>(row) * static_cast<std::size_t>(image_.width()) +
                      static_cast<std::size_t>(column)];
    }

    QImage image_;
    std::vector<quint8> alpha_;
    QString key_;
    QRectF opaqueBounds_;
};
