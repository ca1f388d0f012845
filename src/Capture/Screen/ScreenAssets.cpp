#include "Capture/Screen/ScreenAssets.h"

#include "Core/Files/Folders.h"

void ScreenAssets::createAssetDirectories(const QString& sessionFolder) {
    for (const auto& folder : {keyframes, crops, annotations, recognizedTexts}) {
        Files::ensureFolder(sessionFolder + u'/' + folder);
    }
}
