#include "UI/Companion/MotionPlayback/CharacterFiles.h"

#include "Core/Files/InputFile.h"
#include "Core/Files/Paths.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>

#include <algorithm>

bool CharacterFiles::isContained(const QString& path) {
    const auto leadsElsewhere = [](const QString& piece) {
        return piece.isEmpty() || piece == QStringLiteral(".") || piece == QStringLiteral("..");
    };
    return !path.contains(QChar(0)) && std::ranges::none_of(path.split(u'/'), leadsElsewhere);
}

std::optional<QString> CharacterFiles::contained(const QString& path, const QString& folder) {
    if (!isContained(path)) return std::nullopt;
    const QString root = Paths::resolved(folder);
    const QString place = Paths::resolved(root + u'/' + path);
    return place != root && Paths::isInside(place, root) ? std::optional(place) : std::nullopt;
}

bool CharacterFiles::isDigest(const QString& text) {
    const auto isDigit = [](QChar c) { return (c >= u'0' && c <= u'9') || (c >= u'a' && c <= u'f'); };
    return text.size() == 64 && std::ranges::all_of(text, isDigit);
}

QByteArray CharacterFiles::read(const QString& path, qint64 limit) {
    const InputFile file(path);
    return file.size() <= limit ? file.readAll(limit) : QByteArray();
}

QImage CharacterFiles::decode(const QByteArray& file, QSize size, int longestSide) {
    QBuffer buffer;
    buffer.setData(file);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    // Drawings may load other files, and have no pixels to count.
    if (reader.format().startsWith("svg") || reader.size() != size) return {};
    QImage image = reader.read();
    if (image.isNull()) return {};
    if (image.colorSpace().isValid()) image.convertToColorSpace(QColorSpace::SRgb);
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    if (std::max(image.width(), image.height()) <= longestSide) return image;
    return image.scaled(longestSide, longestSide, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}
