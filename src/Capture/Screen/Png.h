#pragma once

#include <QImage>

/// PNG files, written many times faster than QImage does it, and about as small. Every program reads them.
namespace Png {

/// The image without its transparency. Throws Error when it is empty or too large.
QByteArray encode(const QImage& image);

/// Writes a whole file, in place of one that may be there. It does not wait for the disk, which takes longer than all
/// the rest. Throws FileError too.
void write(const QImage& image, const QString& path);

}  // namespace Png
