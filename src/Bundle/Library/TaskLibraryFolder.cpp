#include "Bundle/Library/TaskLibraryFolder.h"

#include "Bundle/Library/TaskLibraryError.h"
#include "Bundle/Library/TaskLibraryOrder.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Move.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/InParallel.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// The library may lie elsewhere, behind a link that the user made; links inside it are refused.
QString withoutLinks(const QString& folder) {
    try {
        return Paths::resolved(folder);
    } catch (const FileError&) {
        return Paths::clean(folder);
    }
}

/// A long list in pieces that can be read side by side, each without the brackets that it lacks then. It is divided
/// between two records as `stored` writes them; texts in JSON hold no line breaks.
std::vector<QByteArrayView> divided(QByteArrayView list) {
    constexpr qsizetype enough = 128 << 10;
    std::vector<QByteArrayView> pieces;
    for (qsizetype end = 0; (end = list.indexOf("\n  },\n", enough)) >= 0;) {
        const qsizetype comma = list.indexOf(',', end);
        pieces.push_back(list.first(comma));
        list = list.sliced(comma + 1);
    }
    pieces.push_back(list);
    return pieces;
}

using Records = std::vector<VantleTaskRecord>;

Records recordsFrom(const QByteArray& list) {
    const std::vector<QByteArrayView> pieces = divided(list);
    std::vector<Records> parts(pieces.size());
    try {
        inParallel(pieces.size(), [&](std::size_t i) {
            QByteArray text = pieces[i].toByteArray();
            if (i > 0) text.prepend('[');
            if (i + 1 < pieces.size()) text.append(']');
            parts[i] = fromJson<Records>(text);
        });
    } catch (const JsonError&) {
        return fromJson<Records>(list);  // written by somebody else, perhaps
    }
    Records records;
    records.reserve(parts.size() * parts.front().size());
    for (Records& part : parts) std::ranges::move(part, std::back_inserter(records));
    return records;
}

template <typename T>
std::optional<T> load(
    const QString& path, T (*read)(const QByteArray&) = [](const QByteArray& text) { return fromJson<T>(text); }) {
    constexpr qint64 largest = 256 << 20;
    try {
        return read(InputFile(path).readAll(largest));
    } catch (const JsonError&) {
        return std::nullopt;
    } catch (const FileError& error) {
        if (error.kind() == FileError::Kind::system) throw;
        return std::nullopt;
    }
}

template <typename T>
QByteArray stored(const T& value) {
    return writeJson(toJson(value), JsonStyle::indented);
}

QString aside(const QString& path) { return path + u".damaged"_s; }

void setAside(const QString& path) {
    const std::optional<FileIdentity> file = Files::identity(path);
    if (file && file->byteSize > 0) ignoringErrors([&] { Files::move(path, aside(path)); });
}

}  // namespace

TaskLibraryFolder::TaskLibraryFolder(const QString& rootDirectory)
    : rootDirectory_(withoutLinks(rootDirectory)),
      indexPath_(rootDirectory_ + u"/library-index.json"_s),
      layoutPath_(rootDirectory_ + u"/library-layout.json"_s) {}

QString TaskLibraryFolder::archivePath(const QUuid& id) const {
    return rootDirectory_ + u'/' + VantleTaskRecord::archiveName(id);
}
QString TaskLibraryFolder::sidecarName(const QUuid& id) { return uuidText(id) + u".record.json"_s; }
QString TaskLibraryFolder::sidecarPath(const QUuid& id) const { return rootDirectory_ + u'/' + sidecarName(id); }

bool TaskLibraryFolder::isLibrary() const {
    if (Files::exists(indexPath_)) return true;
    if (!Files::isFolder(rootDirectory_)) return false;
    return std::ranges::any_of(Files::entries(rootDirectory_),
                               [](const FolderEntry& entry) { return uuidFromText(entry.path.left(36)).has_value(); });
}

void TaskLibraryFolder::tryOut() const {
    if (!Files::isFolder(rootDirectory_)) return;  // its disk may be away for a while, and tasks wait for it
    const QString file = Paths::unfinished(rootDirectory_ + u"/trial"_s);
    const auto remove = qScopeGuard([&] { ignoringErrors([&] { Files::remove(file); }); });
    Files::writeNew(file, {}, Storage::temporary);
    Files::makeReadOnly(file);
}

std::set<QUuid> TaskLibraryFolder::recordedTasks() const {
    std::set<QUuid> ids;
    for (const FolderEntry& entry : Files::entries(rootDirectory_)) {
        const auto id = uuidFromText(entry.path.left(36));
        if (id && entry.path == sidecarName(*id)) ids.insert(*id);
    }
    return ids;
}

bool TaskLibraryFolder::isSafeRegularLibraryFile(const QString& path) const {
    // Neither the folder nor such a file is a link, so following links leads nowhere else.
    return Paths::parent(path) == rootDirectory_ && Files::isFile(path);
}

std::optional<QString> TaskLibraryFolder::canonicalBundlePath(const VantleTaskRecord& record) const {
    if (record.zipFileName != VantleTaskRecord::archiveName(record.id)) return std::nullopt;
    return rootDirectory_ + u'/' + record.zipFileName;
}

std::optional<QString> TaskLibraryFolder::validatedExistingBundlePath(const VantleTaskRecord& record) const {
    const auto path = canonicalBundlePath(record);
    return path && isSafeRegularLibraryFile(*path) ? path : std::nullopt;
}

std::optional<std::vector<VantleTaskRecord>> TaskLibraryFolder::loadIndex() const {
    return load(indexPath_, recordsFrom);
}

std::optional<VantleTaskRecord> TaskLibraryFolder::loadSidecar(const QUuid& id) const {
    auto record = load<VantleTaskRecord>(sidecarPath(id));
    return record && record->id == id ? record : std::nullopt;
}

std::optional<TaskLibraryLayout> TaskLibraryFolder::loadLayout() const {
    auto layout = load<TaskLibraryLayout>(layoutPath_);
    return layout && layout->version == TaskLibraryLayout::currentVersion ? layout : std::nullopt;
}

void TaskLibraryFolder::refuseUnsafe(const QString& path) const {
    if (Files::exists(path) && !isSafeRegularLibraryFile(path)) throw TaskLibraryError::unsafeLibraryEntry(path);
}

void TaskLibraryFolder::write(const QString& path, const QByteArray& content, Storage storage) const {
    refuseUnsafe(path);
    Files::write(path, content, storage);
}

void TaskLibraryFolder::writeSidecar(const VantleTaskRecord& record, Storage storage) const {
    if (!canonicalBundlePath(record)) throw TaskLibraryError::unsafeLibraryEntry(record.zipFileName);
    write(sidecarPath(record.id), stored(record), storage);
}

void TaskLibraryFolder::keepDamagedIndex() const { setAside(indexPath_); }
void TaskLibraryFolder::keepDamagedSidecar(const QUuid& id) const { setAside(sidecarPath(id)); }

void TaskLibraryFolder::removeSidecar(const QUuid& id) const {
    refuseUnsafe(sidecarPath(id));
    Files::remove(sidecarPath(id));
    Files::remove(aside(sidecarPath(id)));
}

void TaskLibraryFolder::persistIndex(std::vector<VantleTaskRecord> records) const {
    TaskLibraryOrder::sortInLibraryOrder(records);
    write(indexPath_, stored(records));
}

void TaskLibraryFolder::persistLayout(const TaskLibraryLayout& layout) const { write(layoutPath_, stored(layout)); }

void TaskLibraryFolder::commitDerivedRecordTransaction(const VantleTaskRecord& record, StagedArchive& archive,
                                                       const std::vector<VantleTaskRecord>& currentRecords) const {
    const QString sidecar = sidecarPath(record.id);
    if (Files::exists(sidecar)) throw FileError(FileError::Task::write, sidecar, FileError::Kind::exists);
    std::vector<VantleTaskRecord> nextRecords = currentRecords;
    nextRecords.push_back(record);
    try {
        // The ZIP comes after its sidecar: from the moment in which it has its name, the task is there, and whole.
        writeSidecar(record);
        archive.installAs(archivePath(record.id));
        persistIndex(std::move(nextRecords));
    } catch (...) {
        archive.discard();
        ignoringErrors([&] { removeSidecar(record.id); });
        ignoringErrors([&] { persistIndex(currentRecords); });
        throw;
    }
    archive.keep();
}
