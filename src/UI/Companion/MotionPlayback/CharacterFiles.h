#pragma once

#include <QByteArray>
#include <QImage>
#include <QString>

#include <optional>

/// How the files of a character's folder are read: by documents that name them, wholly into memory, and never from
/// outside the folder.
namespace CharacterFiles {

constexpr int mostPixels = 4096;                ///< along a side of a picture
constexpr qint64 mostBytes = 16 * 1024 * 1024;  ///< of a file

/// True for a path of plain pieces, which can only lead deeper.
bool isContained(const QString& path);
/// Where such a path leads below the folder once all links are followed; nothing when that is outside. Throws
/// FileError.
std::optional<QString> contained(const QString& path, const QString& folder);

/// True for 64 lower-case hexadecimal digits.
bool isDigest(const QString& text);

/// The content; empty also when the file is larger than allowed. Throws FileError.
QByteArray read(const QString& path, qint64 limit = mostBytes);

/// The picture, when it is one of pixels and of just this size; else a null one. The longer side of what comes back is
/// at most so long.
QImage decode(const QByteArray& file, QSize size, int longestSide = mostPixels);

}  // namespace CharacterFiles
