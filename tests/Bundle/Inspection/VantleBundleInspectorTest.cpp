#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Support/BundleFiles.h"
#include "Support/Demonstration.h"
#include "Support/FailureText.h"

#include <atomic>
#include <gmock/gmock.h>
#include <thread>

using namespace Qt::StringLiterals;
using testing::StartsWith;

namespace {

VantleBundleBuildRequest stockReport(const TemporaryFolder& folder) {
    Demonstration recording(folder, u"Stock report"_s, u"en_GB"_s);
    recording.say(u"Every morning I need the number of open orders in the stock report."_s);
    recording.lookAt({.application = u"Firefox"_s,
                      .bundleIdentifier = u"firefox-esr"_s,
                      .title = u"Orders"_s,
                      .url = u"https://shop.example.org/orders"_s});
    recording.copy(u"17"_s);
    recording.lookAt({.application = u"LibreOffice Calc"_s,
                      .bundleIdentifier = u"libreoffice-calc"_s,
                      .title = u"Stock.ods"_s,
                      .documentPath = u"/home/ada/Stock.ods"_s});
    recording.press(u"paste"_s);
    recording.mark();
    return recording.finish();
}

const QString manifestName = u"manifest.json"_s;
const QString checksumsName = u"checksums.sha256"_s;

class VantleBundleInspectorTest : public testing::Test {
  protected:
    VantleBundleResult build(const VantleBundleBuildRequest& request) const {
        return VantleBundleBuilder(SystemClock(), folder.path()).build(request);
    }
    VantleBundleInspection inspect(const QString& path, const StopCheck& check = {}) const {
        return VantleBundleInspector(temporary).inspect(path, check);
    }

    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder(u"temporary");
};

}  // namespace

TEST_F(VantleBundleInspectorTest, ReadsWhatTheBuilderWrites) {
    const VantleBundleBuildRequest request = stockReport(folder);
    const VantleBundleResult result = build(request);
    const VantleBundleInspection bundle = inspect(result.zipPath);

    EXPECT_EQ(bundle.archiveSHA256(), VantleFileHash::hexDigest(result.zipPath));
    EXPECT_EQ(bundle.archiveByteSize, result.byteSize);
    EXPECT_EQ(bundle.integrityStatus, VantleBundleIntegrityStatus::verified);
    EXPECT_EQ(bundle.formatMajorVersion, 6);
    EXPECT_EQ(bundle.manifest.bundleID, result.bundleID);
    EXPECT_EQ(bundle.transcript, request.transcript);
    EXPECT_EQ(bundle.timeline.size(), request.events.size());
    EXPECT_EQ(bundle.contextDocument->observedContexts, request.contexts);
    EXPECT_EQ(bundle.taskDocument->bundleID, result.bundleID);
    EXPECT_EQ(bundle.presentAudioCount(), 1);
    EXPECT_GT(bundle.presentScreenshotCount(), 5);
    for (const auto& [capability, availability] : bundle.capabilities.values) EXPECT_TRUE(availability.isAvailable());
    EXPECT_EQ(VantleSinglePasteArchiveAssessment::assess(bundle).kind,
              VantleSinglePasteArchiveAssessment::Kind::eligible);
}

TEST_F(VantleBundleInspectorTest, ReadsBundlesOfFailedRecordings) {
    VantleBundleBuildRequest damaged = stockReport(folder);
    damaged.session.endedAt.reset();
    damaged.transcript.clear();
    for (const BundleAssetSource& asset : damaged.assets) QFile::remove(asset.sourcePath);
    const VantleBundleInspection bundle = inspect(build(damaged).zipPath);
    EXPECT_EQ(bundle.integrityStatus, VantleBundleIntegrityStatus::verified);
    EXPECT_EQ(bundle.presentAudioCount(), 0);
    EXPECT_EQ(bundle.audioItems().size(), 1);

    EXPECT_EQ(inspect(build({}).zipPath).manifest.completeness, SessionCompleteness::invalid);
}

TEST_F(VantleBundleInspectorTest, NeedsOnlyAManifestButNothingDamaged) {
    const BundleFiles complete = unpacked(build(stockReport(folder)).zipPath);
    const auto inspected = [&](BundleFiles files) {
        if (files.contains(checksumsName)) files[checksumsName] = checksums(files);
        return inspect(folder.write("changed.zip", packed(files)));
    };

    const VantleBundleInspection smallest = inspected({{manifestName, complete.at(manifestName)}});
    EXPECT_EQ(smallest.integrityStatus, VantleBundleIntegrityStatus::notDeclared);
    EXPECT_EQ(smallest.taskMarkdown, std::nullopt);
    EXPECT_EQ(smallest.capabilities[VantleBundleCapability::createRevision].unavailableReason->kind,
              VantleBundleCapabilityUnavailableReason::Kind::integrityNotDeclared);

    BundleFiles odd = complete;
    odd[u"task.json"_s] = "{";
    odd[u"context.json"_s] = "null";
    odd[u"visual-evidence.json"_s] = "null\n";
    odd[u"transcript.jsonl"_s].replace("\n", "\r\n\n");
    odd[u"TASK.md"_s] = " \n";
    const VantleBundleInspection bundle = inspected(odd);
    EXPECT_EQ(bundle.taskDocument, std::nullopt);
    EXPECT_EQ(bundle.contextDocument, std::nullopt);
    EXPECT_EQ(bundle.visualEvidencePlan, std::nullopt);
    EXPECT_EQ(bundle.transcript.size(), 1);
    EXPECT_EQ(bundle.taskMarkdown, u" \n"_s);
    EXPECT_EQ(bundle.capabilities[VantleBundleCapability::createRevision].unavailableReason->detail, u"TASK.md"_s);

    const std::tuple<QString, QByteArray, QByteArray, std::string> damages[] = {
        {manifestName, "brivanta-bundle", "other", "Invalid work bundle: Unexpected format identifier other."},
        {manifestName, "{", "[", "Invalid work bundle: manifest.json could not be decoded: "},
        {u"context.json"_s, "{", "[", "Invalid work bundle: context.json could not be decoded: "},
        {u"visual-evidence.json"_s, "{", "[", "Invalid work bundle: visual-evidence.json could not be decoded: "},
        {u"timeline.jsonl"_s, "\n", "}\n", "Invalid work bundle: timeline.jsonl could not be decoded: "},
        {u"transcript.jsonl"_s, "\"text\"", "\"words\"",
         "Invalid work bundle: transcript.jsonl could not be decoded: "},
        {u"assets.jsonl"_s, "\n", "]\n", "Invalid work bundle: assets.jsonl could not be decoded: "},
        {u"WORKFLOW.md"_s, "#", "\xFF", "The bundle entry could not be read: WORKFLOW.md"},
    };
    for (const auto& [name, before, after, failure] : damages) {
        BundleFiles files = complete;
        files[name].replace(before, after);
        EXPECT_THAT(failureTextOf([&] { inspected(files); }).toStdString(), StartsWith(failure)) << name.toStdString();
    }
    EXPECT_EQ(failureTextOf([&] { inspected({{u"TASK.md"_s, "x"}}); }), u"The bundle is missing manifest.json."_s);
    EXPECT_EQ(failureTextOf([&] { inspect(folder.makeLink("link", folder.path("changed.zip"))); }),
              u"Invalid work bundle: The archive is not a regular file."_s);
}

TEST_F(VantleBundleInspectorTest, TellsTheMajorVersion) {
    const BundleFiles files = unpacked(build(stockReport(folder)).zipPath);
    const std::pair<const char*, std::optional<int>> cases[] = {
        {"6.2.0", 6}, {"7", 7}, {".5.1", 5}, {"+4.0", 4}, {"-1", -1}, {"", {}}, {"v6", {}}, {"6 .0", {}}, {"６", {}},
    };
    for (const auto& [version, expected] : cases) {
        QByteArray manifest = files.at(manifestName);
        manifest.replace("\"6.2.0\"", '"' + QByteArray(version) + '"');
        EXPECT_EQ(inspect(folder.write("a.zip", packed({{manifestName, manifest}}))).formatMajorVersion, expected)
            << version;
    }
}

TEST_F(VantleBundleInspectorTest, ReportsDamageWithoutReadingTheWholeArchive) {
    const QString path =
        folder.write("large.zip", packed({{manifestName, "{}"}, {u"large"_s, QByteArray(20 << 20, 'a')}}));
    const auto here = std::this_thread::get_id();
    std::atomic<int> pieces = 0;
    const StopCheck slowDisk([&] {
        if (std::this_thread::get_id() == here) return;
        ++pieces;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    });
    EXPECT_THAT(failureTextOf([&] { inspect(path, slowDisk); }).toStdString(), testing::HasSubstr("manifest.json"));
    EXPECT_LT(pieces, 20);
}

TEST_F(VantleBundleInspectorTest, NoticesThatTheArchiveChangedMeanwhile) {
    const QString path = build(stockReport(folder)).zipPath;
    const QByteArray content = InputFile(path).readAll(10 << 20);
    std::atomic<int> questions = 0;
    inspect(path, [&] { ++questions; });

    const auto failureAfter = [&](const std::function<void()>& change) {
        Files::write(path, content);
        std::atomic<int> left = questions.load();
        return failureTextOf([&] {
            inspect(path, [&] {
                if (--left == 0) change();
            });
        });
    };
    EXPECT_EQ(failureAfter([&] { Files::write(path, content + '\n'); }),
              u"The source bundle changed after it was inspected. Re-open it before continuing."_s);
    EXPECT_EQ(failureAfter([&] { Files::write(path, content); }), QString());
}

/// Revisions name it as their source long after the bundle was read.
TEST_F(VantleBundleInspectorTest, TheDigestIsThatOfTheArchiveThatWasRead) {
    const VantleBundleBuildRequest request = stockReport(folder);
    const QString path = build(request).zipPath;
    const QByteArray content = InputFile(path).readAll(10 << 20);
    const QByteArray other = InputFile(build(request).zipPath).readAll(10 << 20);
    const VantleBundleInspection bundle = inspect(path);
    const auto requireInspected = [&] { VantleBundleMaterializationSession(bundle).requireInspectedArchive(); };

    Files::write(path, content);  // as when it comes back from a backup
    EXPECT_NO_THROW(requireInspected());
    Files::write(path, other);
    EXPECT_THROW(requireInspected(), VantleBundleInspectionError);
    EXPECT_EQ(bundle.archiveSHA256(), VantleFileHash::hexDigest(content));
}
