#include "Bundle/Trash/RecoveryManifest.h"
#include "Core/Json/JsonRecord.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"
#include "Support/RecoveryFailure.h"
#include "Support/StoredForm.h"

#include <functional>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

using Kind = RecoveryStoreError::Kind;

const QString archiveName = u"0000002A-0000-0000-0000-000000000000.brivanta.zip"_s;

RecoveryManifest manifest(RecoveryEntryKind kind, const QString& filePath) {
    return {.id = id(1),
            .kind = kind,
            .discardedAt = Date(std::chrono::seconds(1'700'000'000)),
            .expiresAt = Date(std::chrono::seconds(1'700'000'000 + 604'800)),
            .files = {{.relativePath = filePath, .byteSize = 10, .sha256 = u"ab"_s}}};
}

RecoveryManifest deletedTask() {
    RecoveryManifest task = manifest(RecoveryEntryKind::deletedWorkBundle, u"work-bundle/"_s + archiveName);
    task.workBundle = {.record = {.id = id(42), .zipFileName = archiveName}, .archiveSHA256 = u"ab"_s};
    return task;
}

RecoveryManifest discardedRecording() {
    RecoveryManifest recording = manifest(RecoveryEntryKind::discardedRecording, u"raw-evidence/a.m4a"_s);
    recording.capture.emplace();
    recording.capture->assets = {{{.id = u"a"_s, .relativePath = u"a.m4a"_s}}};
    recording.capture->audioRelativePath = u"a.m4a"_s;
    return recording;
}

void addFiles(RecoveryManifest& manifest, int count, qint64 byteSize) {
    for (int i = 0; i < count; ++i) {
        manifest.files.push_back({.relativePath = u"raw-evidence/%1"_s.arg(i), .byteSize = byteSize});
    }
}

}  // namespace

TEST(RecoveryManifest, IsStoredAsSpecified) {
    expectStoredForm<RecoveryManifest>(R"({
        "version": 1, "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "kind": "discardedRecording", "state": "ready",
        "title": "t", "discardedAt": "2025-03-04T05:00:00Z", "expiresAt": "2025-03-11T05:00:00Z",
        "originalCreatedAt": "2025-03-04T04:00:00Z", "durationMs": 5,
        "files": [{"relativePath": "raw-evidence/a", "byteSize": 1, "sha256": "ab"}],
        "capture?": {
            "descriptor": {
                "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "startedAt": "2025-03-04T05:00:00Z",
                "localeIdentifier": "en_US", "timeZoneIdentifier": "UTC", "monotonicOriginNanoseconds": 0
            },
            "completeness": "partial", "stopReason": "durationLimit", "events": [], "transcript": [], "contexts": [],
            "assets": [{
                "id": "a", "kind": "k", "relativePath": "a", "mimeType": "m", "capturedAtMs?": 0,
                "sourceEventID?": "9F0E1D2C-3B4A-4958-8776-655443322110", "derivedFrom": ["b"], "riskFindingRefs": ["r"]
            }],
            "riskFindings": [], "failureReasons": ["f"], "audioRelativePath?": "a", "warnings": ["w"],
            "capturePolicy": {
                "identifier": "i", "version": 4, "eventRetention": "e", "assetReuse": "a", "uncertaintyBehavior": "u",
                "parameters*": {}
            },
            "nameDraft": "n", "wasRerecording": true
        },
        "workBundle?": {
            "record": {
                "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "title": "t", "createdAt": "2025-03-04T05:00:00Z",
                "zipFileName": "z", "byteSize": 1, "completeness": "complete", "riskCount": 0, "sessionDurationMs": 5
            },
            "layoutHint": {
                "isPinned": true, "precedingTaskID?": "9F0E1D2C-3B4A-4958-8776-655443322110",
                "followingTaskID?": "9F0E1D2C-3B4A-4958-8776-655443322110", "indexInGroup": 2
            },
            "archiveSHA256": "ab"
        }
    })");
}

TEST(RecoveryManifest, KeepsFractionsOfSeconds) {
    const QByteArray text = R"({"a":1700000000.123456})";
    const auto dates = fromJson<std::map<QString, Date>>(text, JsonDates::secondsSince1970);
    EXPECT_EQ(writeJson(toJson(dates, JsonDates::secondsSince1970)), text);
}

TEST(RecoveryManifest, AcceptsOnlyWhatCanBeTrue) {
    struct Case {
        const char* name;
        RecoveryManifest manifest;
        std::function<void(RecoveryManifest&)> change;
        std::optional<Kind> failure;
    };
    const auto damaged = Kind::invalidManifest;
    const auto expireLater = [](std::chrono::days by) {
        return [by](RecoveryManifest& manifest) { manifest.expiresAt += by; };
    };
    const std::vector<Case> cases{
        {"a task", deletedTask(), [](auto&) {}, {}},
        {"a recording", discardedRecording(), [](auto&) {}, {}},
        {"a task being restored",
         deletedTask(),
         [](auto& task) { task.state = RecoveryManifest::State::restoringWorkBundle; },
         {}},
        {"a recording being restored", discardedRecording(),
         [](auto& recording) { recording.state = RecoveryManifest::State::restoringWorkBundle; }, damaged},
        {"another version", deletedTask(), [](auto& task) { task.version = 2; }, damaged},
        {"another folder", deletedTask(), [](auto& task) { task.id = id(2); }, damaged},
        {"another retention than today's", deletedTask(), expireLater(std::chrono::days(23)), {}},
        {"an end before the beginning", deletedTask(), expireLater(std::chrono::days(-8)), damaged},
        {"20,000 files", discardedRecording(), [](auto& entry) { addFiles(entry, 19'999, 0); }, {}},
        {"20,001 files", discardedRecording(), [](auto& entry) { addFiles(entry, 20'000, 0); }, damaged},
        {"a path twice", discardedRecording(), [](auto& entry) { entry.files.push_back(entry.files[0]); }, damaged},
        {"8 GiB", discardedRecording(), [](auto& entry) { entry.files[0].byteSize = qint64{8} << 30; }, {}},
        {"8 GiB and a byte", discardedRecording(), [](auto& entry) { entry.files[0].byteSize = (qint64{8} << 30) + 1; },
         damaged},
        {"8 GiB and a byte in all", discardedRecording(),
         [](auto& entry) { addFiles(entry, 2, (qint64{4} << 30) - 4); }, damaged},
        {"a negative size", discardedRecording(), [](auto& entry) { entry.files[0].byteSize = -1; }, damaged},
        {"a path that leads out", discardedRecording(),
         [](auto& entry) { entry.files.push_back({.relativePath = u"raw-evidence/../../a"_s}); }, Kind::unsafePath},
        {"a file beside the evidence", discardedRecording(),
         [](auto& entry) { entry.files.push_back({.relativePath = u"other/a"_s}); }, damaged},
        {"an asset without a file", discardedRecording(),
         [](auto& entry) { entry.capture->assets.push_back({{.relativePath = u"b"_s}}); }, damaged},
        {"an asset twice", discardedRecording(),
         [](auto& entry) { entry.capture->assets.push_back(entry.capture->assets[0]); }, damaged},
        {"sound without a file", discardedRecording(), [](auto& entry) { entry.capture->audioRelativePath = u"b"_s; },
         damaged},
        {"a recording without its records", discardedRecording(), [](auto& entry) { entry.capture.reset(); }, damaged},
        {"both kinds", deletedTask(), [](auto& task) { task.capture.emplace(); }, damaged},
        {"an archive of another task", deletedTask(), [](auto& task) { task.workBundle->record.id = id(43); }, damaged},
        {"an archive of another name", deletedTask(),
         [](auto& task) { task.files[0].relativePath = u"work-bundle/a.zip"_s; }, damaged},
        {"another hash", deletedTask(), [](auto& task) { task.files[0].sha256 = u"AB"_s; }, damaged},
    };
    for (Case testCase : cases) {
        testCase.change(testCase.manifest);
        EXPECT_EQ(recoveryFailureOf([&] { testCase.manifest.validate(id(1)); }), testCase.failure) << testCase.name;
    }
}

TEST(RecoveryCaptureSnapshot, FindsTheFilesInAnotherFolder) {
    CaptureSessionResult capture{.descriptor = {.id = id(7)}, .workingDirectory = u"/captures/7"_s};
    capture.assets = {{.id = u"1"_s, .sourcePath = u"/captures/7/screens/1.png"_s, .relativePath = u"screens/1.png"_s},
                      {.id = u"2"_s, .sourcePath = u"/captures/7/x/../a.m4a"_s, .relativePath = u"a.m4a"_s}};
    capture.audioPath = u"/captures/7/a.m4a"_s;
    capture.warnings = {u"w"_s};

    const RecoveryCaptureSnapshot snapshot(capture, u"draft"_s, true);
    const CaptureSessionResult moved = snapshot.capture(u"/trash"_s);
    EXPECT_EQ(moved.workingDirectory, u"/trash"_s);
    EXPECT_EQ(moved.assets[0].sourcePath, u"/trash/screens/1.png"_s);
    EXPECT_EQ(moved.audioPath, u"/trash/a.m4a"_s);
    capture.assets[1].sourcePath = u"/captures/7/a.m4a"_s;
    EXPECT_EQ(snapshot.capture(u"/captures/7"_s), capture);

    const auto isRefused = [](const CaptureSessionResult& capture) {
        return recoveryFailureOf([&] { RecoveryCaptureSnapshot(capture, {}, false); }) == Kind::unsafePath;
    };
    CaptureSessionResult anotherFile = capture;
    anotherFile.assets[0].sourcePath = u"/captures/7/screens/2.png"_s;
    EXPECT_TRUE(isRefused(anotherFile));
    CaptureSessionResult outside = capture;
    outside.assets[0].relativePath = u"../8/1.png"_s;
    outside.assets[0].sourcePath = u"/captures/8/1.png"_s;
    EXPECT_TRUE(isRefused(outside));
    CaptureSessionResult foreignSound = capture;
    foreignSound.audioPath = u"/captures/7/b.m4a"_s;
    EXPECT_TRUE(isRefused(foreignSound));
}
