#pragma once

#include <QString>

/// Where a recording keeps the pictures of its screen, from the session's folder on.
namespace ScreenAssets {

inline const QString keyframes = QStringLiteral("assets/screens/keyframes");
inline const QString crops = QStringLiteral("assets/screens/crops");
inline const QString annotations = QStringLiteral("assets/annotations");
inline const QString recognizedTexts = QStringLiteral("assets/screens/ocr");

/// Makes these folders, for the user alone; they may exist already. Throws FileError.
void createAssetDirectories(const QString& sessionFolder);

}  // namespace ScreenAssets
