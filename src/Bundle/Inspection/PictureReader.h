#pragma once

#include <QImage>

/// Decodes a picture that may come from anywhere, upright; null when it is none, or damaged.
QImage readPicture(const QString& path);
