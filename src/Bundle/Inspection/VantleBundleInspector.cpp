#include "Bundle/Inspection/VantleBundleInspector.h"

#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Inspection/MediaInventory.h"
#include "Bundle/Inspection/ShownTask.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/Utf8.h"

#include <charconv>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleInspectionError;

const QString manifestName = u"manifest.json"_s;

/// A row of assets.jsonl.
struct AssetRow {
    AssetRecord asset;
    std::optional<JSONValue> provenance;

    void describe(JsonMembers& json) {
        asset.describe(json);
        json.member("provenance", provenance);
    }
};

InputFile opened(const QString& archivePath) {
    try {
        return InputFile(archivePath);
    } catch (const FileError& error) {
        if (error.kind() != FileError::Kind::unsafe) throw;
        throw Failure::invalidBundle(u"The archive is not a regular file."_s);
    }
}

/// Reads the documents of a bundle. One that the bundle does not have gives an empty value.
class Documents {
  public:
    Documents(const VantleArchiveIO& archive, const StopCheck& check) : archive_(archive), check_(check) {}

    template <typename Value>
    Value json(const QString& name) const {
        return read(name, [](const QByteArray& text) { return fromJson<Value>(text); });
    }
    template <typename Row>
    std::vector<Row> jsonLines(const QString& name) const {
        return read(name, [](const QByteArray& text) { return fromJsonLines<Row>(text); });
    }
    /// The agent does not need task.json, so a damaged one counts as absent.
    std::optional<BundleTaskDocument> task() const {
        return read(u"task.json"_s, [](const QByteArray& text) -> std::optional<BundleTaskDocument> {
            try {
                return fromJson<BundleTaskDocument>(text);
            } catch (const JsonError&) {
                return std::nullopt;
            }
        });
    }
    std::optional<QString> text(const QString& name) const {
        return read(name, [&name](const QByteArray& bytes) {
            const std::optional<QString> text = Text::fromUtf8(bytes);
            if (!text) throw Failure::unreadableEntry(name);
            return text;
        });
    }

  private:
    template <typename Decode, typename Value = std::invoke_result_t<Decode, QByteArray>>
    Value read(const QString& name, Decode decode) const {
        if (!archive_.contains(name)) return {};
        const QByteArray content = archive_.readEntry(name, VantleArchiveIO::largestDocument, check_);
        try {
            return decode(content);
        } catch (const JsonError& error) {
            throw Failure::invalidBundle(name + u" could not be decoded: "_s + error.detail());
        }
    }

    const VantleArchiveIO& archive_;
    const StopCheck& check_;
};

/// The number before the first dot.
std::optional<int> majorVersion(const QString& version) {
    QByteArray text = version.section(u'.', 0, 0, QString::SectionSkipEmpty).toUtf8();
    if (text.startsWith('+')) text.remove(0, 1);
    int number = 0;
    const auto [end, error] = std::from_chars(text.cbegin(), text.cend(), number);
    if (error != std::errc() || end != text.cend()) return std::nullopt;
    return number;
}

}  // namespace

VantleBundleInspection VantleBundleInspector::inspect(const QString& archivePath, const StopCheck& check) const {
    const auto open = std::make_shared<const VantleArchiveIO>(opened(Paths::clean(archivePath)), check);
    const VantleArchiveIO& archive = *open;
    if (!archive.contains(manifestName)) throw Failure::missingEntry(manifestName);

    VantleBundleInspection bundle{.archivePath = archive.file().path(),
                                  .archiveIdentity = archive.file().identity(),
                                  .archiveDigest = std::make_shared<const ArchiveDigest>(open),
                                  .archiveByteSize = archive.file().size(),
                                  .archiveEntries = archive.entryNames()};
    bundle.integrityStatus = VantleBundleIntegrity::verifyChecksums(archive, check);

    const Documents documents(archive, check);
    bundle.manifest = documents.json<BundleManifest>(manifestName);
    if (bundle.manifest.format.identifier != BundleManifest::Format().identifier) {
        throw Failure::invalidBundle(u"Unexpected format identifier "_s + bundle.manifest.format.identifier + u'.');
    }
    bundle.formatMajorVersion = majorVersion(bundle.manifest.format.version);
    bundle.timeline = documents.jsonLines<BundleTimelineEntry>(u"timeline.jsonl"_s);
    bundle.transcript = documents.jsonLines<TranscriptSegment>(u"transcript.jsonl"_s);
    std::map<QString, QString> provenance;
    for (const AssetRow& row : documents.jsonLines<AssetRow>(u"assets.jsonl"_s)) {
        bundle.assetRecords.push_back(row.asset);
        if (row.provenance && row.provenance->string()) provenance[row.asset.id] = *row.provenance->string();
    }
    VantleBundleIntegrity::validateAssetInventory(bundle.assetRecords, archive);
    bundle.contextDocument = documents.json<std::optional<BundleContextDocument>>(u"context.json"_s);
    bundle.taskDocument = documents.task();
    bundle.visualEvidencePlan = documents.json<std::optional<AgentVisualEvidencePlan>>(u"visual-evidence.json"_s);
    bundle.taskMarkdown = documents.text(u"TASK.md"_s);
    bundle.workflowMarkdown = documents.text(u"WORKFLOW.md"_s);

    bundle.isTaskTold = ShownTask::isToldToAgents(bundle);
    bundle.capabilities = VantleBundleCapabilities::of(bundle);
    bundle.mediaItems = MediaInventory::makeMediaItems(bundle, provenance, archive, temporaryFolder_, check);
    const auto hasSameContent = [&] {
        return VantleFileHash::hexDigest(bundle.archivePath, check) == bundle.archiveSHA256();
    };
    if (!archive.file().isUnchanged() && !hasSameContent()) throw Failure::archiveChanged();
    return bundle;
}
