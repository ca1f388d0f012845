#pragma once

#include "Bundle/Build/VantleBundleBuilder.h"
#include "Core/Files/Folders.h"

/// Builds a bundle from all files in "assets" of the folder and returns the path of its ZIP.
inline QString buildAssetBundle(const QString& folder) {
    using namespace Qt::StringLiterals;
    VantleBundleBuildRequest request{.title = u"Benchmark"_s};
    for (const FolderEntry& entry : Files::contents(folder + u"/assets"_s)) {
        if (entry.kind != FileKind::file) continue;
        const bool isPicture = entry.path.endsWith(u".png");
        // A risk keeps a picture in the bundle whatever its size.
        request.assets.push_back({.id = entry.path,
                                  .kind = isPicture ? u"screen.canonical-frame"_s : u"user.sound"_s,
                                  .sourcePath = folder + u"/assets/"_s + entry.path,
                                  .relativePath = u"assets/"_s + entry.path,
                                  .mimeType = isPicture ? u"image/png"_s : u"audio/wav"_s,
                                  .capturedAtMs = std::ssize(request.assets) * 1000,
                                  .riskFindingRefs = {u"risk"_s}});
    }
    const SystemClock clock;
    return VantleBundleBuilder(clock, folder).build(request).zipPath;
}
