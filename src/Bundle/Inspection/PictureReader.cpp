#include "Bundle/Inspection/PictureReader.h"

#include <QImageReader>

#include <algorithm>
#include <array>

namespace {

struct Format {
    QByteArrayView name;  ///< as Qt calls it
    QLatin1StringView fileNames;
};

/// No drawings: they could name other files, which would be shown, too.
constexpr std::array formats{
    Format{"png", QLatin1StringView("*.png")},         Format{"jpeg", QLatin1StringView("*.jpg *.jpeg")},
    Format{"gif", QLatin1StringView("*.gif")},         Format{"bmp", QLatin1StringView("*.bmp")},
    Format{"tiff", QLatin1StringView("*.tif *.tiff")}, Format{"webp", QLatin1StringView("*.webp")},
};

}  // namespace

void allowLargePictures() {
    static const bool hasRoom = (QImageReader::setAllocationLimit(512), true);
    Q_UNUSED(hasRoom)
}

QImage readPicture(const QString& path) {
    allowLargePictures();
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    return std::ranges::count(formats, QByteArrayView(reader.format()), &Format::name) > 0 ? reader.read() : QImage();
}

QString pictureFileNames() {
    QStringList names;
    for (const Format& format : formats) names.append(format.fileNames);
    return names.join(u' ');
}
