#pragma once

#include <QImage>

/// Lets Qt decode pictures as large as three large displays side by side. `readPicture` does so by itself.
void allowLargePictures();

/// Decodes a picture that may come from anywhere, upright; null when it is none, or damaged.
QImage readPicture(const QString& path);

/// What the files of all pictures that it reads are called, for a dialog: "*.png *.jpg".
QString pictureFileNames();
