#pragma once

#include <QString>

/// True for a path that begins with one of the folders of a work bundle in which evidence files lie.
bool isInAssetFolder(const QString& path);
