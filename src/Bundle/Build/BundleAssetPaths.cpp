#include "Bundle/Build/BundleAssetPaths.h"

#include "Bundle/AssetFolders.h"
#include "Bundle/TaskRecordingNaming.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Bundle/VantleBundleError.h"

#include <set>

namespace {

/// The path written with "/".
QString validatedRelativePath(const QString& relativePath) {
    const QString path = QString(relativePath).replace(u'\\', u'/');
    if (!Paths::isEntryPath(path)) throw VantleBundleError::invalidRelativePath(relativePath);
    if (!isInAssetFolder(path)) throw VantleBundleError::assetOutsideAllowedDirectories(relativePath);
    return path;
}

/// The same place with a name that every reader of bundles takes.
QString withSafeName(const QString& path) {
    return Paths::parent(path) + u'/' + Paths::safeFileName(Paths::fileName(path));
}

/// The new path of each recording, by the asset's id.
TaskRecordingNaming::Paths recordingPaths(const VantleBundleBuildRequest& request) {
    std::vector<TaskRecordingNaming::Recording> recordings;
    std::vector<QString> otherPaths;
    for (const BundleAssetSource& asset : request.assets) {
        if (const auto role = TaskRecordingNaming::recordingRole(asset.kind, {})) {
            recordings.push_back({asset.id, asset.relativePath, asset.capturedAtMs, *role});
        } else {
            otherPaths.push_back(asset.relativePath);
        }
    }
    const bool usesChinese = request.session.localeIdentifier.startsWith(QStringLiteral("zh"), Qt::CaseInsensitive);
    return TaskRecordingNaming::relativePaths(request.title, std::move(recordings), otherPaths, usesChinese);
}

}  // namespace

VantleBundleBuildRequest BundleAssetPaths::requestWithNamedRecordings(VantleBundleBuildRequest request) {
    const TaskRecordingNaming::Paths newPaths = recordingPaths(request);
    TaskRecordingNaming::Paths newPathsByOld;
    std::set<QString, Text::Less> seen;
    for (BundleAssetSource& asset : request.assets) {
        const QString path = validatedRelativePath(asset.relativePath);
        if (!seen.insert(path).second) throw VantleBundleError::duplicateRelativePath(path);
        const auto named = newPaths.find(asset.id);
        const QString newPath = named == newPaths.end() ? withSafeName(path) : named->second;
        if (newPath != path) {
            newPathsByOld[asset.relativePath] = newPath;
            newPathsByOld[path] = newPath;
        }
        asset.relativePath = newPath;
    }
    for (SessionEvent& event : request.events) {
        for (auto& [key, value] : event.payload) {
            value = TaskRecordingNaming::rewritingPaths(std::move(value), newPathsByOld);
        }
    }
    return request;
}
