#include "Bundle/Trash/RecoveryPreviewSession.h"

#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Trash/RecoveryPaths.h"
#include "Core/Async/Background.h"
#include "Core/Files/Copy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryPreviewItem::Kind;

Kind previewKind(const QString& path) {
    static const QStringList images{u"png"_s, u"jpg"_s, u"jpeg"_s, u"heic"_s, u"tiff"_s, u"gif"_s, u"webp"_s};
    static const QStringList sounds{u"m4a"_s, u"wav"_s, u"mp3"_s, u"aac"_s, u"aiff"_s, u"caf"_s, u"flac"_s};
    const QString extension = Paths::extension(path).toLower();
    if (images.contains(extension)) return Kind::image;
    if (sounds.contains(extension)) return Kind::audio;
    return extension == u"zip"_s ? Kind::archive : Kind::file;
}

std::vector<RecoveryPreviewItem> extractMedia(const QString& archivePath, const QString& folder,
                                              const QString& temporaryFolder, const StopCheck& check) {
    const VantleBundleMaterializationSession bundle(VantleBundleInspector(temporaryFolder).inspect(archivePath, check));
    std::vector<RecoveryPreviewItem> items;
    for (const VantleBundleMediaItem& medium : bundle.inspection().mediaItems) {
        if (medium.status != AssetRecord::Status::present) continue;
        check();
        const QString path = bundle.materializeOriginal(medium.id, folder, check);
        Files::makeReadOnly(path);
        items.push_back({.id = u"media:"_s + medium.id,
                         .title = Paths::fileName(medium.relativePath),
                         .path = path,
                         .kind = medium.kind == VantleBundleMediaKind::audio ? Kind::audio : Kind::screenshot});
    }
    bundle.requireInspectedArchive(check);
    return items;
}

}  // namespace

RecoveryPreviewSession::RecoveryPreviewSession(const RecoveryManifest& manifest, const QString& entryFolder,
                                               const QString& temporaryFolder, const StopCheck& check)
    : folder_(std::make_shared<ScratchFolder>(temporaryFolder + u"/Pemble-Recovery-Preview-"_s +
                                              uuidText(QUuid::createUuid()))) {
    for (const RecoveryFileRecord& file : manifest.files) {
        const QString copy = RecoveryPaths::contained(file.relativePath, directory());
        RecoveryPaths::ensureFolder(Paths::parent(copy));
        Files::copy(RecoveryPaths::contained(file.relativePath, entryFolder), copy, check, Storage::temporary);
        Files::makeReadOnly(copy);
        items_.push_back(
            {.id = file.relativePath, .title = Paths::fileName(copy), .path = copy, .kind = previewKind(copy)});
    }
}

RecoveryPreviewSession::~RecoveryPreviewSession() {
    ignoringErrors([this] {
        // Whoever lets go last may be the interface.
        startInBackground(std::unique_ptr<QRunnable>(QRunnable::create([folder = std::move(folder_)] {})));
    });
}

void RecoveryPreviewSession::addMedia(const QString& temporaryFolder, const StopCheck& check) {
    const auto archive = std::ranges::find(items_, Kind::archive, &RecoveryPreviewItem::kind);
    if (archive == items_.end()) return;
    try {
        const auto media = extractMedia(archive->path, directory() + u"/media"_s, temporaryFolder, check);
        items_.insert(items_.end(), media.begin(), media.end());
    } catch (const CancelledError&) {
        throw;
    } catch (const std::exception&) {
        warning_ = AppText::bilingual(u"无法安全预览包内素材，仍可查看完整工作包副本。",
                                      u"The media could not be previewed safely. The complete work bundle copy is "
                                      u"still available.");
    }
}
