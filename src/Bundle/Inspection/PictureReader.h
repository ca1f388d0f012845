#pragma once

#include <QImage>

/// Decodes a picture that may come from anywhere, upright; null when it is none, or damaged.
QImage readPicture(const QString& path);

/// What the files of all pictures that it reads are called, for a dialog: "*.png *.jpg".
QString pictureFileNames();
