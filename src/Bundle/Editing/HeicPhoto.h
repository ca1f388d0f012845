#pragma once

#include <QImage>

#include <memory>

struct heif_context;
struct heif_image_handle;

/// A photo as iPhones store it. Few agents open such files, and Qt does not: whoever takes one keeps it as a JPEG.
class HeicPhoto {
  public:
    /// Whether the file says that it is one, whatever its name.
    static bool isIn(const QString& path);

    /// Reads what the file tells of its picture.
    explicit HeicPhoto(const QString& path);

    /// As one sees it, upright; empty when it is damaged.
    QSize size() const;
    /// Null when it is damaged, or larger than Qt allows pictures to be.
    QImage read() const;
    /// The picture as a file; empty when `read` gives none.
    QByteArray jpeg() const;

  private:
    std::shared_ptr<heif_context> file_;
    std::shared_ptr<heif_image_handle> picture_;  ///< may be null
};
