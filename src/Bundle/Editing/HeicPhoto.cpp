#include "Bundle/Editing/HeicPhoto.h"

#include "Bundle/Inspection/PictureReader.h"
#include "Core/Files/FileError.h"
#include "Core/Files/InputFile.h"
#include "Core/LibraryOnDemand.h"

#include <QBuffer>
#include <QColorSpace>
#include <QFile>
#include <QImageIOHandler>

#include <algorithm>
#include <array>
#include <libheif/heif.h>

namespace {

class Heif {
  private:
    LibraryOnDemand library_{QStringLiteral("heif"), 1};

  public:
    FUNCTION_ON_DEMAND(heif_context_alloc);
    FUNCTION_ON_DEMAND(heif_context_free);
    FUNCTION_ON_DEMAND(heif_context_get_primary_image_handle);
    FUNCTION_ON_DEMAND(heif_context_read_from_file);
    FUNCTION_ON_DEMAND(heif_decode_image);
    FUNCTION_ON_DEMAND(heif_decoding_options_alloc);
    FUNCTION_ON_DEMAND(heif_decoding_options_free);
    FUNCTION_ON_DEMAND(heif_has_compatible_brand);
    FUNCTION_ON_DEMAND(heif_image_get_height);
    FUNCTION_ON_DEMAND(heif_image_get_plane_readonly);
    FUNCTION_ON_DEMAND(heif_image_get_width);
    FUNCTION_ON_DEMAND(heif_image_handle_get_height);
    FUNCTION_ON_DEMAND(heif_image_handle_get_raw_color_profile);
    FUNCTION_ON_DEMAND(heif_image_handle_get_raw_color_profile_size);
    FUNCTION_ON_DEMAND(heif_image_handle_get_width);
    FUNCTION_ON_DEMAND(heif_image_handle_release);
    FUNCTION_ON_DEMAND(heif_image_release);
};

const Heif& heif() {
    static const Heif functions;
    return functions;
}

bool isDone(const heif_error& result) { return result.code == heif_error_Ok; }

QColorSpace colorSpace(const heif_image_handle* picture) {
    QByteArray profile(qsizetype(heif().heif_image_handle_get_raw_color_profile_size(picture)), Qt::Uninitialized);
    if (profile.isEmpty() || !isDone(heif().heif_image_handle_get_raw_color_profile(picture, profile.data())))
        return {};
    return QColorSpace::fromIccProfile(profile);
}

}  // namespace

bool HeicPhoto::isIn(const QString& path) {
    std::array<char, 256> start{};  // enough for the kinds that a file claims to be of
    try {
        const auto size = int(InputFile(path).readAt(0, start));
        return heif().heif_has_compatible_brand(reinterpret_cast<const uint8_t*>(start.data()), size, "heic") == 1;
    } catch (const FileError&) {
        return false;
    }
}

HeicPhoto::HeicPhoto(const QString& path) : file_(heif().heif_context_alloc(), heif().heif_context_free) {
    heif_image_handle* picture = nullptr;
    if (isDone(heif().heif_context_read_from_file(file_.get(), QFile::encodeName(path).constData(), nullptr)) &&
        isDone(heif().heif_context_get_primary_image_handle(file_.get(), &picture))) {
        picture_.reset(picture, heif().heif_image_handle_release);
    }
}

QSize HeicPhoto::size() const {
    if (!picture_) return {};
    return {heif().heif_image_handle_get_width(picture_.get()), heif().heif_image_handle_get_height(picture_.get())};
}

QImage HeicPhoto::read() const {
    allowLargePictures();
    QImage image;
    if (size().isEmpty() || !QImageIOHandler::allocateImage(size(), QImage::Format_RGBA8888, &image)) return {};

    const std::unique_ptr<heif_decoding_options, decltype(&heif_decoding_options_free)> options(
        heif().heif_decoding_options_alloc(), heif().heif_decoding_options_free);
    options->convert_hdr_to_8bit = 1;
    heif_image* found = nullptr;
    if (!isDone(heif().heif_decode_image(picture_.get(), &found, heif_colorspace_RGB, heif_chroma_interleaved_RGBA,
                                         options.get()))) {
        return {};
    }
    const std::unique_ptr<const heif_image, decltype(&heif_image_release)> decoded(found, heif().heif_image_release);
    int bytesPerLine = 0;
    const uint8_t* const pixels = heif().heif_image_get_plane_readonly(found, heif_channel_interleaved, &bytesPerLine);
    const QSize decodedSize(heif().heif_image_get_width(found, heif_channel_interleaved),
                            heif().heif_image_get_height(found, heif_channel_interleaved));
    if (!pixels || decodedSize != size()) return {};
    for (int y = 0; y < image.height(); ++y) {
        std::copy_n(pixels + std::ptrdiff_t(y) * bytesPerLine, std::ptrdiff_t(image.width()) * 4, image.scanLine(y));
    }
    image.setColorSpace(colorSpace(picture_.get()));
    return image;
}

QByteArray HeicPhoto::jpeg() const {
    QBuffer file;
    const QImage image = read();
    if (!image.isNull()) image.save(&file, "JPEG", 90);
    return file.data();
}
