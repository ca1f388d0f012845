#pragma once

#include <QFile>
#include <QImage>

#include <libheif/heif.h>
#include <stdexcept>

/// Writes a picture as an iPhone does, which notes how it was held.
inline void writeHeic(const QString& path, const QImage& picture, heif_orientation orientation) {
    const auto require = [](const heif_error& result) {
        if (result.code != heif_error_Ok) throw std::runtime_error(result.message);
    };
    heif_image* image = nullptr;
    require(
        heif_image_create(picture.width(), picture.height(), heif_colorspace_RGB, heif_chroma_interleaved_RGB, &image));
    require(heif_image_add_plane(image, heif_channel_interleaved, picture.width(), picture.height(), 8));
    int bytesPerLine = 0;
    uint8_t* const pixels = heif_image_get_plane(image, heif_channel_interleaved, &bytesPerLine);
    const QImage source = picture.convertToFormat(QImage::Format_RGB888);
    for (int y = 0; y < source.height(); ++y) {
        std::copy_n(source.constScanLine(y), source.width() * 3, pixels + std::ptrdiff_t(y) * bytesPerLine);
    }

    heif_context* const file = heif_context_alloc();
    heif_encoder* encoder = nullptr;
    require(heif_context_get_encoder_for_format(file, heif_compression_HEVC, &encoder));
    heif_encoding_options* const options = heif_encoding_options_alloc();
    options->image_orientation = orientation;
    require(heif_context_encode_image(file, image, encoder, options, nullptr));
    require(heif_context_write_to_file(file, QFile::encodeName(path).constData()));
    heif_encoding_options_free(options);
    heif_encoder_release(encoder);
    heif_context_free(file);
    heif_image_release(image);
}
