#include "Bundle/Inspection/PictureReader.h"

#include <QImageReader>

QImage readPicture(const QString& path) {
    // Three large displays side by side need more than Qt allows.
    static const bool hasRoom = (QImageReader::setAllocationLimit(512), true);
    Q_UNUSED(hasRoom)
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    // Drawings could name other files, which would be shown, too.
    static const QByteArrayList formats{"png", "jpeg", "gif", "bmp", "tiff", "webp"};
    return formats.contains(reader.format()) ? reader.read() : QImage();
}
