#pragma once

#include <QString>

/// A name for something that the user adds to a work bundle, such as
/// "recordings/orvel-added-audio-2026-12-25T14-38-45Z-0A1B2C3D.m4a". Makes its folder below `root`; throws FileError.
QString newMediaFile(const QString& root, const QString& folder, const QString& kind, const QString& extension);
/// Whether a file has got its name from there, which says nothing to the user.
bool isNewMediaFile(const QString& fileName);
