#pragma once

#include <QImage>

#include <algorithm>
#include <concepts>

/// Hands an image over in strips of a few rows, from the top, with their pixels in this format.
///
/// A strip stays in the processor's cache and needs no new memory. Converting the whole image at once can take ten
/// times as long, most of it in the system, which clears the memory.
template <std::invocable<const QImage&> Use>
void forEachStrip(const QImage& image, QImage::Format format, Use use) {
    constexpr int rows = 16;
    for (int y = 0; y < image.height(); y += rows) {
        QImage strip(image.constScanLine(y), image.width(), std::min(rows, image.height() - y), image.bytesPerLine(),
                     image.format());
        strip.setColorTable(image.colorTable());
        use(strip.convertToFormat(format));
    }
}
