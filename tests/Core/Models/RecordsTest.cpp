#include "Core/Models/Bundle/BundleEvidenceIndexEntry.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Bundle/BundleTimelineEntry.h"
#include "Core/Models/Capture/PermissionSnapshot.h"
#include "Core/Models/Jobs/BackgroundWorkJob.h"
#include "Core/Models/Library/AgentDescriptor.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Models/Session/TranscriptSegment.h"
#include "Core/Protocols/CaptureCollector.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

TEST(Records, OfARecording) {
    expectStoredForm<SessionEvent>(R"({
        "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "seq": 1, "type": "focus.point", "typeVersion": 1,
        "offsetMs": 20, "durationMs?": 0, "source": "interaction", "contextRef?": "context-1", "assetRefs": ["a"],
        "riskFindingRefs": ["r"], "payload*": {"kind": "save", "points": [[1, 2.5]], "origin": null}
    })");
    expectStoredForm<TranscriptSegment>(R"({
        "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "startMs": 0, "endMs": 900, "text": "先打开表格",
        "localeIdentifier": "zh-CN", "isFinal": true, "confidence?": 0.1, "engine": "e"
    })");
    expectStoredForm<AssetRecord>(R"({
        "id": "a", "kind": "screen.crop", "relativePath": "assets/screens/crops/a.png", "mimeType": "image/png",
        "byteSize": 0, "sha256": "", "capturedAtMs?": 7, "sourceEventID?": "9F0E1D2C-3B4A-4958-8776-655443322110",
        "derivedFrom": ["b"], "status": "represented-by-alias", "riskFindingRefs": [],
        "representativeAssetID?": "c", "representationPreservesVisualState?": false
    })");
    expectStoredForm<PermissionSnapshot>(
        R"({"screenRecording": false, "microphone": true, "accessibility": false, "speechModel": false})");
    expectStoredForm<CollectorReadiness>(R"({"channel": "screen", "status": "failed", "message?": "m"})");
}

TEST(Records, OfAWorkBundle) {
    expectStoredForm<BundleManifest>(R"({
        "format": {"identifier": "brivanta-bundle", "version": "6.2.0"},
        "bundleID": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
        "createdAt": "2025-03-04T05:06:07Z",
        "title": "核对发票 / check invoices",
        "session": {
            "id": "9F0E1D2C-3B4A-4958-8776-655443322110",
            "startedAt": "2025-03-04T05:00:00Z", "endedAt?": "2025-03-04T05:06:07Z",
            "localeIdentifier": "zh-Hans_CN", "timeZoneIdentifier": "Asia/Shanghai",
            "monotonicOriginNanoseconds": 9007199254740993
        },
        "completeness": "partial",
        "failureReasons": ["screen: gone"],
        "counts": {
            "events": 1, "transcriptSegments": 2, "assets": 3, "contexts": 4, "riskFindings": 5, "focusReferences": 6,
            "targetLocators?": 7, "semanticActions?": 8, "evidenceGaps?": 9, "taskIntentEvidence?": 10,
            "workflowSteps?": 11, "completedExamples?": 12, "inputVisualAssets?": 13, "retainedVisualAssets?": 14,
            "representedVisualAssets?": 15, "unrepresentedVisualAssets?": 16
        },
        "sizePolicy": {"targetBytes": 1, "warningBytes": 2, "agentVisualTargetBytes?": 3, "behavior": "b"},
        "associationPolicy": {"identifier": "i", "version": 1, "windowMs": 3000, "behavior": "b", "tieBreak": "t"},
        "capturePolicy?": {
            "identifier": "i", "version": 4, "eventRetention": "e", "assetReuse": "a", "uncertaintyBehavior": "u",
            "parameters*": {"sampleIntervalMs": 1000, "threshold": 0.995}
        },
        "taskAssemblyPolicy?": {
            "identifier": "i", "version": 4, "defaultIntent": "d", "recordedExampleBehavior": "r",
            "nextActionBehavior": "n", "clarificationBehavior": "c"
        },
        "captureCompleteness?": {
            "status": "complete",
            "evidenceGaps": [{
                "id": "g", "category": "c", "reason": "r", "detail?": "d", "channel?": "screen", "startMs?": 1,
                "endMs?": 2, "affectedEventRefs": ["9F0E1D2C-3B4A-4958-8776-655443322110"],
                "sourceEventID?": "9F0E1D2C-3B4A-4958-8776-655443322110"
            }]
        },
        "contexts": [{
            "id": "context-1", "offsetMs": 10, "applicationName?": "Calc", "bundleIdentifier?": "calc",
            "windowTitle?": "w",
            "windowFrame?": {"x": -0.5, "y": 0, "width": 800, "height": 600, "displayID": 4294967295},
            "url?": "https://example.org", "documentPath?": "/d", "workspacePath?": "/w",
            "targetLocators+": [{
                "id": "l", "kind": "url", "value": "v", "displayName?": "n", "attributes*": {"scope": null}
            }]
        }],
        "riskFindings": [{
            "id": "r", "category": "personal.email", "severity": "high", "message": "m",
            "eventID?": "9F0E1D2C-3B4A-4958-8776-655443322110", "assetID?": "a"
        }],
        "associations": [{
            "focusEventID": "9F0E1D2C-3B4A-4958-8776-655443322110", "focusOrdinal": 1,
            "transcriptSegmentIDs": ["0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"]
        }]
    })");
    expectStoredForm<BundleContextDocument>(R"({
        "format": {"identifier": "brivanta-context", "version": 1},
        "session": {
            "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "startedAt": "2025-03-04T05:00:00Z",
            "localeIdentifier": "en_US", "timeZoneIdentifier": "UTC", "monotonicOriginNanoseconds": 0
        },
        "captureCompleteness": {"status": "invalid", "evidenceGaps": []},
        "targetLocators": [{
            "id": "l", "kind": "k", "value": "v", "displayName?": "n", "observedAtMs": 5,
            "sourceEventID?": "9F0E1D2C-3B4A-4958-8776-655443322110", "contextRef?": "c", "provenance": "p",
            "attributes*": {}
        }],
        "semanticActions": [{
            "id": "a", "kind": "paste", "occurredAtMs": 6, "sourceEventID": "9F0E1D2C-3B4A-4958-8776-655443322110",
            "contextRef?": "c", "targetLocatorRefs": ["l"], "inputAssetRefs": [], "outputAssetRefs": [],
            "evidenceAssetRefs": [], "attributes*": {}
        }],
        "observedContexts": []
    })");
    expectStoredForm<BundleTimelineEntry>(R"({
        "eventId": "9F0E1D2C-3B4A-4958-8776-655443322110", "seq": 1, "type": "t", "typeVersion": 1, "offsetMs": 20,
        "durationMs?": 1, "source": "url", "contextRef?": "c", "assetRefs": [], "riskFindingRefs": [],
        "associatedTranscriptSegmentIDs": ["0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"], "payload*": {}
    })");
    expectStoredForm<BundleEvidenceIndexEntry>(R"({
        "id": "i", "kind": "asset", "offsetMs?": 3, "sourceFile": "assets.jsonl", "sourceRecordID": "a",
        "eventType?": "e", "contextRef?": "c", "assetRefs": ["a"],
        "transcriptSegmentRefs": ["0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"], "targetLocatorRefs": ["l"],
        "semanticActionRefs": ["s"], "affectedEventRefs": ["0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"],
        "status?": "present"
    })");
}

TEST(Records, OfTheLibrary) {
    expectStoredForm<VantleTaskRecord>(R"({
        "id": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "title": "t", "createdAt": "2025-03-04T05:06:07Z",
        "zipFileName": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB.brivanta.zip", "byteSize": 1, "completeness": "complete",
        "riskCount": 0, "sessionDurationMs": 61000,
        "deliveryContext?": {
            "workspacePath?": "/w", "targetFilePath?": "/w/f", "targetLocatorHints*": {"locator.1.id": "l"},
            "observedContextRefs": ["c"]
        },
        "bundleFormatVersion?": "6.2.0", "parentTaskID?": "9F0E1D2C-3B4A-4958-8776-655443322110",
        "revisionNumber?": 2, "titleOrigin?": "userProvided"
    })");
    expectStoredForm<BackgroundWorkJob>(R"({
        "id": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "title": "t", "titleOrigin": "automatic",
        "createdAt": "2025-03-04T05:06:07Z", "phase": "waitingForResources",
        "recoveryEntryID?": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "keepPartialTranscription": true,
        "resultID?": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
        "committedResultID?": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "resultVersion?": 1, "seenResultVersion?": 1,
        "errorCategory?": "provider-timeout", "errorMessage?": "m", "retryCount": 3,
        "inputArtifact?": {
            "bundleID": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "zipURL": "file:///tmp/a.zip", "byteSize": 1,
            "sizeStatus": "aboveTarget", "completeness": "complete", "riskCount": 0, "sessionDurationMs": 0
        },
        "inputSHA256?": "a", "outputSHA256?": "b", "sourceTaskID?": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
        "requestOriginJobID?": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
        "derivedInput?": {
            "bundleID": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "zipURL": "file:///tmp/a.zip", "byteSize": 1,
            "title": "t", "riskCount": 0, "sessionDurationMs": 0,
            "sourceBundleID": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB", "sourceArchiveSHA256": "s",
            "removedAssetIDs": ["a"], "requiredRemovedAssetIDs": [], "supplementAssetIDs": [],
            "completeness": "complete"
        }
    })");
    expectStoredForm<AgentDescriptor>(R"({
        "id": "custom.1", "displayName": "Agent", "bundleIdentifier": "org.example.agent",
        "alternateBundleIdentifiers": ["org.example.agent-beta"], "capability": "genericLaunch",
        "targetMode?": "work", "isCustom": true
    })");
}

TEST(Records, AgentsKeepTheFormerNameOfACapability) {
    const QByteArray agent = R"({"id": "", "displayName": "", "bundleIdentifier": "", "alternateBundleIdentifiers": [],
                                 "capability": "verifiedPaste", "isCustom": false})";
    EXPECT_EQ(fromJson<AgentDescriptor>(agent).capability, AgentDescriptor::Capability::automaticPasteAttempt);
    try {
        fromJson<AgentDescriptor>(QByteArray(agent).replace("verifiedPaste", "Unavailable"));
        FAIL();
    } catch (const JsonError& error) {
        EXPECT_STREQ(error.what(), "Unknown Agent capability: Unavailable");
    }
}

TEST(Records, FilePathsAreStoredAsAddresses) {
    VantleBundleResult result{.zipPath = QStringLiteral("/home/u/Orvel Rududizir/100% #1? 发票+.zip")};
    const QJsonObject stored = toJson(result).toObject();
    EXPECT_EQ(stored.value(u"zipURL").toString(),
              QStringLiteral("file:///home/u/Orvel%20Rududizir/100%25%20%231%3F%20%E5%8F%91%E7%A5%A8+.zip"));
    EXPECT_EQ(fromJson<VantleBundleResult>(stored), result);

    for (const char* address : {"/tmp/a.zip", "https://example.org/a.zip", "file://server/a.zip", "file:a.zip", ""}) {
        QJsonObject changed = stored;
        changed.insert(QStringLiteral("zipURL"), QString::fromUtf8(address));
        EXPECT_THROW(fromJson<VantleBundleResult>(changed), JsonError) << address;
    }
}

TEST(Records, SessionsLastWholeMilliseconds) {
    using namespace std::chrono_literals;
    SessionDescriptor session{.startedAt = Date(10s)};
    EXPECT_EQ(session.durationMilliseconds(), std::nullopt);
    session.endedAt = session.startedAt + 1'999'900us;
    EXPECT_EQ(session.durationMilliseconds(), 1999);
    session.endedAt = session.startedAt - 1'500'900us;
    EXPECT_EQ(session.durationMilliseconds(), -1500);
    session.endedAt = Date::min();
    EXPECT_EQ(session.durationMilliseconds(), std::nullopt);
}

TEST(Records, NoTaskHasAnEndlessTitle) {
    const auto readAgain = [](const QString& title) {
        return fromJson<VantleTaskRecord>(toJson(VantleTaskRecord{.title = title})).title;
    };
    const QString longest(JsonMembers::longestTitle, u'W');
    EXPECT_EQ(readAgain(longest), longest);
    EXPECT_EQ(readAgain(longest.repeated(100)), longest);
    EXPECT_EQ(readAgain(longest.chopped(1) + QStringLiteral("😀")), longest.chopped(1));
}

TEST(Records, RevisionsAreNumberedFromTwo) {
    EXPECT_EQ(VantleTaskRecord().nextRevisionNumber({}), 2);
    EXPECT_EQ(VantleTaskRecord{.revisionNumber = 0}.nextRevisionNumber({}), 2);
    EXPECT_EQ(VantleTaskRecord{.revisionNumber = 5}.nextRevisionNumber({}), 6);
}

TEST(Records, NoTwoRevisionsOfARecordingHaveOneNumber) {
    const auto task = [](uint number, uint parent, qint64 revision, qint64 length) {
        VantleTaskRecord record{
            .id = QUuid(number, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0), .sessionDurationMs = length, .revisionNumber = revision};
        if (parent > 0) record.parentTaskID = QUuid(parent, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        return record;
    };
    const VantleTaskRecord first = task(1, 0, 1, 5000);
    const VantleTaskRecord second = task(2, 1, 2, 5000);
    const VantleTaskRecord fourth = task(4, 3, 4, 5000);  // the third was deleted for good
    const VantleTaskRecord another = task(5, 0, 1, 5000);
    const VantleTaskRecord ofAnother = task(6, 5, 9, 5000);
    const VantleTaskRecord ofOneThatIsGone = task(8, 7, 9, 6000);
    EXPECT_EQ(first.nextRevisionNumber({first, second}), 3);
    EXPECT_EQ(second.nextRevisionNumber({first, second, task(3, 2, 3, 5000), fourth}), 5);
    EXPECT_EQ(second.nextRevisionNumber({first, second, fourth, another, ofAnother, ofOneThatIsGone}), 5);
    EXPECT_EQ(another.nextRevisionNumber({first, second, another}), 2);
    EXPECT_GE(task(1, 2, 1, 0).nextRevisionNumber({task(2, 1, 2, 0)}), 2) << "parents in a circle come to an end";
}

TEST(Records, BundleSizesAreClassified) {
    const BundleSizePolicy policy;
    EXPECT_EQ(policy.sizeStatus(26'214'400), BundleSizeStatus::withinTarget);
    EXPECT_EQ(policy.sizeStatus(26'214'401), BundleSizeStatus::aboveTarget);
    EXPECT_EQ(policy.sizeStatus(52'428'800), BundleSizeStatus::aboveTarget);
    EXPECT_EQ(policy.sizeStatus(52'428'801), BundleSizeStatus::oversize);
}
