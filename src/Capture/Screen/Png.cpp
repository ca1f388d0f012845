#include "Capture/Screen/Png.h"

#include "Capture/Screen/ImageStrips.h"
#include "Core/Error.h"
#include "Core/Files/OutputFile.h"

#include <QtEndian>

#include <algorithm>
#include <functional>
#include <isa-l/crc.h>
#include <isa-l/igzip_lib.h>
#include <vector>

namespace {

void append(QByteArray& file, quint32 number) {
    const auto bytes = qToBigEndian(number);
    file.append(reinterpret_cast<const char*>(&bytes), sizeof bytes);
}

/// The file consists of such pieces.
void appendChunk(QByteArray& file, QByteArrayView type, QByteArrayView content) {
    append(file, static_cast<quint32>(content.size()));
    const qsizetype start = file.size();
    file.append(type).append(content);
    const auto* const checked = reinterpret_cast<const uchar*>(file.constData()) + start;
    append(file, crc32_gzip_refl(0, checked, static_cast<quint64>(file.size() - start)));
}

/// The rows of pixels in the format's packing. Each is stored as its difference from the row above, which packs well.
QByteArray packed(const QImage& image) {
    constexpr uchar differenceFromAbove = 2;  // the format's number for this, which stands before each row
    constexpr quint32 level = 2;
    const std::size_t length = std::size_t(image.width()) * 3;
    std::vector<uchar> above(length);
    std::vector<uchar> rows;
    std::vector<uchar> workspace(ISAL_DEF_LVL2_DEFAULT);
    QByteArray result(qsizetype(2 * length + 2) * image.height() + 1000, Qt::Uninitialized);  // the worst case fits

    isal_zstream stream;
    isal_deflate_init(&stream);
    stream.gzip_flag = IGZIP_ZLIB;
    stream.level = level;
    stream.level_buf = workspace.data();
    stream.level_buf_size = static_cast<quint32>(workspace.size());
    stream.next_out = reinterpret_cast<uchar*>(result.data());
    stream.avail_out = static_cast<quint32>(result.size());
    forEachStrip(image, QImage::Format_RGB888, [&](const QImage& strip) {
        rows.resize(std::size_t(strip.height()) * (1 + length));
        auto to = rows.begin();
        for (int y = 0; y < strip.height(); ++y) {
            const uchar* const pixels = strip.constScanLine(y);
            *to++ = differenceFromAbove;
            to = std::transform(pixels, pixels + length, above.begin(), to, std::minus<>());
            std::copy(pixels, pixels + length, above.begin());
        }
        stream.next_in = rows.data();
        stream.avail_in = static_cast<quint32>(rows.size());
        isal_deflate(&stream);
    });
    stream.end_of_stream = 1;
    isal_deflate(&stream);
    result.resize(stream.total_out);
    return result;
}

}  // namespace

QByteArray Png::encode(const QImage& image) {
    if (image.isNull()) throw InternalError(QStringLiteral("There is no picture to store."));
    QByteArray size;
    append(size, static_cast<quint32>(image.width()));
    append(size, static_cast<quint32>(image.height()));
    const QByteArray eightBitColors("\x08\x02\0\0\0", 5);
    const QByteArray pixels = packed(image);

    QByteArray file("\x89PNG\r\n\x1a\n");
    file.reserve(pixels.size() + 100);
    appendChunk(file, "IHDR", QByteArray(size + eightBitColors));
    appendChunk(file, "IDAT", pixels);
    appendChunk(file, "IEND", {});
    return file;
}

void Png::write(const QImage& image, const QString& path) { Files::write(path, encode(image), Storage::temporary); }
