#include "Bundle/AssetFolders.h"

#include <algorithm>
#include <array>

bool isInAssetFolder(const QString& path) {
    static constexpr std::array folders{
        u"assets/audio/", u"assets/screens/keyframes/", u"assets/screens/crops/", u"assets/annotations/",
        u"assets/ax/",    u"assets/clipboard/"};
    return std::ranges::any_of(folders, [&path](const char16_t* folder) { return path.startsWith(folder); });
}
