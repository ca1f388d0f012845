#include "Bundle/Trash/RecoveryEntries.h"

#include "Bundle/Trash/RecoveryInventory.h"
#include "Bundle/Trash/RecoveryPaths.h"
#include "Bundle/Trash/RecoveryRepair.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryStoreError::Kind;

constexpr qint64 maximumManifestBytes = 64 << 20;
const QString manifestName = u"recovery.json"_s;

void writeManifest(const RecoveryManifest& manifest, const QString& folder) {
    const QByteArray text = writeJson(toJson(manifest, JsonDates::secondsSince1970));
    if (text.size() > maximumManifestBytes) throw RecoveryStoreError(Kind::invalidManifest);
    Files::write(folder + u'/' + manifestName, text);
}

}  // namespace

RecoveryEntries::RecoveryEntries(const QString& folder) : folder_(Paths::clean(folder)) {}

QString RecoveryEntries::path(const QUuid& id) const { return folder_ + u'/' + uuidText(id); }

std::vector<RecoveryEntryHead> RecoveryEntries::all() const {
    std::vector<RecoveryEntryHead> heads;
    if (!Files::exists(folder_)) return heads;
    RecoveryPaths::requireFolder(folder_);
    for (const auto& [name, kind] : Files::entries(folder_)) {
        if (!isCanonicalUuidText(name)) continue;
        ignoringErrors([&] { heads.push_back(repairedHead(QUuid(name))); });
    }
    std::erase_if(known_, [&](const auto& known) {
        return std::ranges::none_of(heads, [&](const auto& head) { return head.summary.id == known.first; });
    });
    return heads;
}

RecoveryEntryHead RecoveryEntries::head(const QUuid& id) const {
    const auto identity = Files::identity(path(id) + u'/' + manifestName);
    const auto known = known_.find(id);
    if (identity && known != known_.end() && known->second.manifest == *identity) return known->second.head;

    const RecoveryManifest manifest = read(id);
    RecoveryEntryHead head{.summary = manifest.summary(), .state = manifest.state};
    if (manifest.capture) head.sessionID = manifest.capture->descriptor.id;
    if (manifest.workBundle) head.task = manifest.workBundle->record;
    if (identity) known_.insert_or_assign(id, KnownHead{*identity, head});
    return head;
}

RecoveryEntryHead RecoveryEntries::repairedHead(const QUuid& id) const {
    try {
        return head(id);
    } catch (const Error&) {
        if (!isManifestLost(id)) throw;
    }
    repair(id);
    return head(id);
}

/// False also when the disk only can't be read now.
bool RecoveryEntries::isManifestLost(const QUuid& id) const {
    RecoveryPaths::requireFolderDirectlyIn(path(id), folder_);
    try {
        const QByteArray text = InputFile(path(id) + u'/' + manifestName).readAll(maximumManifestBytes);
        return parseJson(text).toObject()[u"version"].toInt() <= RecoveryManifest().version;
    } catch (const FileError& error) {
        return error.kind() == FileError::Kind::missing || error.kind() == FileError::Kind::tooLarge;
    } catch (const JsonError&) {
        return true;
    }
}

void RecoveryEntries::repair(const QUuid& id) const {
    const std::optional<RecoveryManifest> manifest = RecoveryRepair::manifestOf(id, path(id));
    if (!manifest) return;
    manifest->validate(id);
    const QString damaged = path(id) + u'/' + manifestName;
    ignoringErrors([&] { Files::move(damaged, damaged + u".damaged"_s); });
    writeManifest(*manifest, path(id));
}

RecoveryManifest RecoveryEntries::read(const QUuid& id) const {
    const QString manifestPath = path(id) + u'/' + manifestName;
    RecoveryPaths::requireFolderDirectlyIn(path(id), folder_);
    RecoveryPaths::requireFile(manifestPath);
    RecoveryManifest manifest;
    try {
        const QByteArray text = InputFile(manifestPath).readAll(maximumManifestBytes);
        manifest = fromJson<RecoveryManifest>(text, JsonDates::secondsSince1970);
    } catch (const Error&) {
        throw RecoveryStoreError(Kind::invalidManifest);
    }
    manifest.validate(id);
    return manifest;
}

void RecoveryEntries::write(const RecoveryManifest& manifest) const {
    RecoveryPaths::requireFolderDirectlyIn(path(manifest.id), folder_);
    writeManifest(manifest, path(manifest.id));
}

void RecoveryEntries::verifyFiles(const RecoveryManifest& manifest, const StopCheck& check) const {
    const QString content = path(manifest.id) + u'/' + manifest.contentFolder();
    if (!RecoveryInventory::isContent(content, manifest, check)) throw RecoveryStoreError(Kind::changedEvidence);
}

ScratchFolder RecoveryEntries::stage() const {
    RecoveryPaths::ensureFolder(folder_);
    return ScratchFolder(Paths::unfinished(folder_ + u"/entry"_s));
}

void RecoveryEntries::add(const RecoveryManifest& manifest, ScratchFolder& staged) const {
    manifest.validate(manifest.id);  // what can't be read again would be lost
    writeManifest(manifest, staged.path());
    try {
        staged.keepAs(path(manifest.id));
    } catch (const FileError&) {
        // It may have its name, and only the disk did not confirm it.
        ignoringErrors([&] { remove(manifest.id); });
        throw;
    }
}

void RecoveryEntries::remove(const QUuid& id) const {
    RecoveryPaths::requireFolderDirectlyIn(path(id), folder_);
    const QString removed = Paths::unfinished(folder_ + u"/removed"_s);
    Files::move(path(id), removed);
    Files::removeFolder(removed, folder_);
}

void RecoveryEntries::removeLeftovers() const {
    if (Files::isFolder(folder_)) Files::removeUnfinished(folder_);
}
