#include "Bundle/Library/ArchiveRecords.h"

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Core/Files/FileStatus.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Text/VisibleText.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <map>
#include <ranges>

using namespace Qt::StringLiterals;

namespace {

/// Of the bundle's manifest, what a record has too.
struct Head {
    struct Revision {
        QUuid sourceBundleID;
        void describe(JsonMembers& json) { json.member("sourceBundleID", sourceBundleID); }
    };

    BundleManifest::Format format;
    Date createdAt;
    QString title;
    SessionDescriptor session;
    SessionCompleteness completeness{};
    std::vector<JSONValue> riskFindings;
    std::optional<Revision> revision;

    void describe(JsonMembers& json) {
        json.member("format", format);
        json.member("createdAt", createdAt);
        json.title("title", title);
        json.member("session", session);
        json.member("completeness", completeness);
        json.member("riskFindings", riskFindings);
        json.member("revision", revision);
    }
};

VantleTaskRecord recordOf(const QUuid& id, const Head& head, qint64 byteSize) {
    return {.id = id,
            .title = Text::trimmed(Text::visible(head.title)),
            .createdAt = wholeSeconds(head.createdAt),
            .zipFileName = VantleTaskRecord::archiveName(id),
            .byteSize = byteSize,
            .completeness = head.completeness,
            .riskCount = std::ssize(head.riskFindings),
            .sessionDurationMs = std::max<qint64>(head.session.durationMilliseconds().value_or(0), 0),
            .bundleFormatVersion = head.format.version,
            .parentTaskID = head.revision ? std::optional(head.revision->sourceBundleID) : std::nullopt};
}

QString madeUpTitle(const QUuid& id) { return u"Recovered Vantle "_s + uuidText(id).first(8); }

}  // namespace

std::optional<VantleTaskRecord> ArchiveRecords::read(const QUuid& taskID, const QString& archivePath,
                                                     const StopCheck& check) {
    constexpr qint64 largestManifest = 8 << 20;  // a usual one has some kilobytes
    std::optional<VantleTaskRecord> record;
    ignoringErrors([&] {
        const VantleArchiveIO archive(archivePath, check);
        const Head head = fromJson<Head>(archive.readEntry(u"manifest.json"_s, largestManifest, check));
        if (head.format.identifier != BundleManifest::Format().identifier) return;
        record = recordOf(taskID, head, archive.file().size());
        // A revision takes over when its bundle was made.
        const auto savedAt = head.revision ? Files::modificationDate(archivePath) : std::nullopt;
        if (savedAt) record->createdAt = wholeSeconds(*savedAt);
    });
    return record && !record->title.isEmpty() ? record : std::nullopt;
}

VantleTaskRecord ArchiveRecords::madeUp(const QUuid& taskID, const QString& archivePath, Date now) {
    const auto file = Files::identity(archivePath);
    const auto created = Files::creationDate(archivePath);
    return {.id = taskID,
            .title = madeUpTitle(taskID),
            .createdAt = wholeSeconds(created ? *created : Files::modificationDate(archivePath).value_or(now)),
            .zipFileName = VantleTaskRecord::archiveName(taskID),
            .byteSize = file ? file->byteSize : 0,
            .completeness = SessionCompleteness::invalid};
}

bool ArchiveRecords::isMadeUp(const VantleTaskRecord& record) {
    return !record.bundleFormatVersion && record.completeness == SessionCompleteness::invalid &&
           record.titleOrigin != VantleTaskTitleOrigin::userProvided && record.title == madeUpTitle(record.id);
}

bool ArchiveRecords::isFromArchive(const VantleTaskRecord& record) {
    return isMadeUp(record) || (!record.titleOrigin && !record.deliveryContext);
}

std::vector<VantleTaskRecord> ArchiveRecords::completed(std::vector<VantleTaskRecord> records,
                                                        std::vector<VantleTaskRecord> found) {
    std::ranges::stable_sort(found, {}, &VantleTaskRecord::createdAt);
    std::map<QUuid, VantleTaskRecord*> waiting;
    for (VantleTaskRecord& record : found) waiting.emplace(record.id, &record);
    for (const VantleTaskRecord& next : found) {
        // The versions that it goes back to come first, whatever their files' dates say.
        std::vector<VantleTaskRecord*> line;
        for (std::optional<QUuid> id = next.id; id && waiting.contains(*id); id = line.back()->parentTaskID) {
            line.push_back(waiting.extract(*id).mapped());
        }
        for (VantleTaskRecord* const record : line | std::views::reverse) {
            const auto known = std::ranges::find(records, record->id, &VantleTaskRecord::id);
            if (known == records.end() || !isMadeUp(*known)) continue;
            record->revisionNumber = record->parentTaskID ? record->nextRevisionNumber(records) : 1;
            *known = *record;
        }
    }
    return records;
}
