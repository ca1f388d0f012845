#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Jobs/PendingTranscriptionStore.h"
#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Support/EventLoop.h"
#include "Support/Evidence.h"
#include "Support/FailingCall.h"
#include "Support/FinishedCapture.h"
#include "Support/RecoveryFailure.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Kind = RecoveryStoreError::Kind;

std::vector<QUuid> idsOf(const std::vector<RecoveryEntrySummary>& entries) {
    std::vector<QUuid> ids;
    ids.reserve(entries.size());
    for (const RecoveryEntrySummary& entry : entries) ids.push_back(entry.id);
    return ids;
}

class RecoveryStoreTest : public testing::Test {
  protected:
    CaptureSessionResult record(const QString& spoken = u"I check the orders."_s) const {
        Demonstration demonstration(folder, u"Orders"_s, u"en_GB"_s);
        demonstration.say(spoken);
        demonstration.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox"_s, .title = u"Orders"_s});
        VantleBundleBuildRequest request = demonstration.finish();
        request.session.id = QUuid::createUuid();
        return finishedCapture(folder, request);
    }
    RecoveryEntrySummary discard(const CaptureSessionResult& capture, Date at) {
        return store->archiveCapture(capture, u" draft "_s, true, captures, u"Orders"_s, at);
    }
    RecoveryEntrySummary discard(const CaptureSessionResult& capture) { return discard(capture, now); }
    void restart() { store.emplace(trash, temporary); }

    QString entryFile(const QUuid& id, const QString& name) const {
        return u"Recovery Trash/"_s + uuidText(id) + u'/' + name;
    }
    void damage(const QString& file) const { folder.write(file, folder.read(file) + "."); }

    const TemporaryFolder folder;
    const QString captures = captureRoot(folder);
    const QString trash = folder.path(u"Recovery Trash");
    const QString temporary = folder.makeFolder(u"temporary");
    const Date now = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now()) + 1s;
    std::optional<RecoveryStore> store{std::in_place, trash, temporary};
};

}  // namespace

TEST_F(RecoveryStoreTest, TakesARecordingAndGivesItBack) {
    const CaptureSessionResult capture = record();
    const auto before = folder.snapshot();
    const RecoveryEntrySummary entry = discard(capture);
    EXPECT_FALSE(QFileInfo::exists(capture.workingDirectory));
    EXPECT_EQ(entry.kind, RecoveryEntryKind::discardedRecording);
    EXPECT_EQ(entry.expiresAt, now + 7 * 24h);
    EXPECT_EQ(entry.durationMs, capture.descriptor.durationMilliseconds());
    EXPECT_GT(entry.byteSize, 0);
    EXPECT_THAT(store->entries(now), ElementsAre(entry));

    const RestoredRecoveryCapture restored = store->restoreCapture(entry.id, captures, now);
    EXPECT_EQ(restored.capture, capture);
    EXPECT_EQ(restored.nameDraft, u" draft "_s);
    EXPECT_THAT(store->entries(now), IsEmpty());
    EXPECT_EQ(recoveryFailureOf([&] { store->restoreCapture(entry.id, captures, now); }), Kind::busy);
    EXPECT_EQ(recoveryFailureOf([&] { store->materializePreview(entry.id, now); }), Kind::busy);
    EXPECT_EQ(recoveryFailureOf([&] { store->permanentlyDelete({entry.id}); }), Kind::busy);

    // The second restore finds what the first one has left, and refuses it once it has changed.
    restart();
    EXPECT_EQ(store->restoreCapture(entry.id, captures, now).capture, capture);
    restart();
    damage(u"Captures/"_s + uuidText(capture.descriptor.id) + u"/assets/audio/original.m4a"_s);
    EXPECT_EQ(recoveryFailureOf([&] { store->restoreCapture(entry.id, captures, now); }), Kind::alreadyExists);
    QDir(capture.workingDirectory).removeRecursively();
    store->restoreCapture(entry.id, captures, now);
    store->consumeRestoredCapture(entry.id);
    QDir().rmdir(trash);
    EXPECT_EQ(folder.snapshot(), before);
    EXPECT_EQ(recoveryFailureOf([&] { store->consumeRestoredCapture(entry.id); }), Kind::unsafePath);
}

TEST_F(RecoveryStoreTest, LeavesARecordingAloneThatItCantKeep) {
    const CaptureSessionResult capture = record();
    const QString session = u"Captures/"_s + uuidText(capture.descriptor.id) + u'/';
    const auto before = folder.snapshot();

    CaptureSessionResult foreign = capture;
    foreign.descriptor.id = id(1);
    EXPECT_EQ(recoveryFailureOf([&] { discard(foreign); }), Kind::unsafePath);
    const auto discardInto = [&](const QString& root) { store->archiveCapture(capture, {}, false, root, {}, now); };
    EXPECT_EQ(recoveryFailureOf([&] { discardInto(folder.path()); }), Kind::unsafePath);
    store.emplace(captures + u"/trash"_s, temporary);
    EXPECT_EQ(recoveryFailureOf([&] { discard(capture); }), Kind::unsafePath);
    restart();
    folder.makeLink(session + u"link"_s, u"/etc/hostname"_s);
    EXPECT_EQ(recoveryFailureOf([&] { discard(capture); }), Kind::unsafePath);
    QFile::remove(folder.path(session + u"link"_s));
    EXPECT_EQ(folder.snapshot(), before);

    // A name that could not be read back from the manifest.
    folder.write(session + u"a\\b"_s);
    EXPECT_EQ(recoveryFailureOf([&] { discard(capture); }), Kind::unsafePath);
    EXPECT_THAT(QDir(trash).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot), IsEmpty());
}

TEST_F(RecoveryStoreTest, TakesWhatIsLeftOfARecording) {
    for (const auto completeness : {SessionCompleteness::partial, SessionCompleteness::complete}) {
        CaptureSessionResult capture = record();
        capture.completeness = completeness;
        QFile::remove(*capture.audioPath);
        const QUuid entry = discard(capture).id;
        EXPECT_FALSE(QFileInfo::exists(capture.workingDirectory));

        std::erase_if(capture.assets, [&](const CapturedAsset& asset) {
            const bool isLost = asset.sourcePath == capture.audioPath;
            const bool wasComplete = completeness == SessionCompleteness::complete;
            if (isLost && wasComplete) capture.failureReasons.push_back(RecordingLosses::file(asset));
            return isLost;
        });
        capture.audioPath.reset();
        capture.completeness = SessionCompleteness::partial;
        EXPECT_EQ(store->restoreCapture(entry, captures, now).capture, capture);
    }
}

TEST_F(RecoveryStoreTest, DeletesARestoredRecordingWithTheEntryItCameFrom) {
    const CaptureSessionResult capture = record();
    const QUuid entry = discard(capture).id;
    store->restoreCapture(entry, captures, now);
    store->deleteCapture(capture.descriptor.id, captures, entry);
    EXPECT_FALSE(QFileInfo::exists(capture.workingDirectory));
    restart();
    EXPECT_THAT(store->entries(now), IsEmpty());
}

TEST_F(RecoveryStoreTest, ListsWhatIsWholeAndPrunesOnlyThat) {
    EXPECT_THAT(store->entries(now), IsEmpty());
    EXPECT_FALSE(QFileInfo::exists(trash));

    const QUuid expired = discard(record(), now - 7 * 24h).id;
    const QUuid older = discard(record(), now - 7 * 24h + 1ms).id;
    std::vector<QUuid> latest{discard(record()).id, discard(record()).id};
    std::ranges::sort(latest, {}, uuidText);

    const QString linked = entryFile(discard(record(), now - 8 * 24h).id, u"recovery.json"_s);
    folder.write(u"manifest", folder.read(linked));
    QFile::remove(folder.path(linked));
    folder.makeLink(linked, folder.path(u"manifest"));
    const QString later = entryFile(discard(record(), now - 8 * 24h).id, u"recovery.json"_s);
    folder.write(later, folder.read(later).replace("\"version\":1", "\"version\":2"));
    const QString text = uuidText(expired);
    QDir(trash).mkdir(text.toLower());
    QDir(trash).mkdir(u".staging-"_s + text);
    QDir(trash).mkdir(u"mine"_s);
    const auto count = [&] { return QDir(trash).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot).size(); };
    ASSERT_EQ(count(), 9);
    EXPECT_THAT(idsOf(store->entries(now)), ElementsAre(latest[0], latest[1], older));
    EXPECT_EQ(count(), 8);
    EXPECT_TRUE(folder.read(later).contains("\"version\":2"));
    EXPECT_FALSE(QFileInfo::exists(folder.path(entryFile(expired, {}))));
    EXPECT_EQ(recoveryFailureOf([&] { store->restoreCapture(older, captures, now + 1ms); }), Kind::expired);

    QDir().rename(trash, folder.path(u"elsewhere"));
    folder.makeLink(u"Recovery Trash", folder.path(u"elsewhere"));
    EXPECT_EQ(recoveryFailureOf([&] { store->entries(now); }), Kind::unsafePath);
}

TEST_F(RecoveryStoreTest, ShowsAndRestoresARecordingWhoseManifestIsLost) {
    const CaptureSessionResult capture = record();
    PendingTranscriptionStore(RecordingPlaces(captures)).save(capture, u"Weekly"_s);
    const RecoveryEntrySummary entry = discard(capture);
    const QString manifest = entryFile(entry.id, u"recovery.json"_s);
    for (const QByteArray& content :
         {folder.read(manifest).replace("8", "x"), ""_ba, folder.read(manifest).chopped(9)}) {
        folder.write(manifest, content);
        restart();
        ASSERT_EQ(store->entries(now).size(), 1);
        const RecoveryEntrySummary shown = store->entries(now)[0];
        EXPECT_EQ(shown.title, u"Weekly");
        EXPECT_EQ(shown.byteSize, entry.byteSize);
        EXPECT_EQ(shown.durationMs, entry.durationMs);
        EXPECT_LT(std::chrono::abs(shown.expiresAt - entry.expiresAt), 1h);
    }
    const RestoredRecoveryCapture restored = store->restoreCapture(entry.id, captures, now);
    EXPECT_EQ(restored.capture, capture);
    EXPECT_EQ(restored.nameDraft, u"Weekly");

    restart();
    QFile::remove(folder.path(manifest));
    QFile::remove(folder.path(entryFile(entry.id, u"raw-evidence/pending-transcription.json"_s)));
    QDir(capture.workingDirectory).removeRecursively();
    ASSERT_EQ(store->entries(now).size(), 1);
    const CaptureSessionResult left = store->restoreCapture(entry.id, captures, now).capture;
    EXPECT_TRUE(left.audioPath && QFileInfo::exists(*left.audioPath));
    EXPECT_THAT(left.failureReasons, ElementsAre(RecordingLosses::record()));
}

TEST_F(RecoveryStoreTest, ReadsAnEntryOnlyOnce) {
    discard(record());
    EXPECT_EQ(store->entries(now).size(), 1);
    withFailingCall(SYS_pread64, EIO, [&] { EXPECT_EQ(store->entries(now).size(), 1); });
    restart();
    withFailingCall(SYS_pread64, EIO, [&] { EXPECT_THAT(store->entries(now), IsEmpty()); });
    EXPECT_EQ(store->entries(now).size(), 1);
}

TEST_F(RecoveryStoreTest, NoticesChangedFiles) {
    const QUuid entry = discard(record()).id;
    folder.write(entryFile(entry, u"raw-evidence/new"_s));
    EXPECT_EQ(recoveryFailureOf([&] { store->restoreCapture(entry, captures, now); }), Kind::changedEvidence);
    EXPECT_EQ(recoveryFailureOf([&] { store->materializePreview(entry, now); }), Kind::changedEvidence);
    EXPECT_THAT(QDir(captures).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot), IsEmpty());
    EXPECT_EQ(store->entries(now).size(), 1);
}

TEST_F(RecoveryStoreTest, DeletesForGoodUpToTheFirstOneInUse) {
    std::vector<QUuid> ids{discard(record()).id, discard(record()).id, discard(record(), now - 8 * 24h).id};
    std::ranges::sort(ids, {}, uuidText);
    store->entries(now - 8 * 24h);
    store->restoreCapture(ids[1], captures, now - 8 * 24h);
    EXPECT_EQ(recoveryFailureOf([&] { store->permanentlyDelete({ids.begin(), ids.end()}); }), Kind::busy);
    restart();
    EXPECT_THAT(idsOf(store->entries(now - 8 * 24h)), testing::UnorderedElementsAre(ids[1], ids[2]));
    store->permanentlyDelete({ids[1], ids[2]});
    EXPECT_THAT(QDir(trash).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot), IsEmpty());
}

TEST_F(RecoveryStoreTest, KeepsARestoredRecordingUntilItsWorkBundleHasEverything) {
    const QUuid entry = discard(record()).id;
    const auto build = [&](const CaptureSessionResult& capture) {
        return VantleBundleBuilder(SystemClock(), temporary)
            .build({.session = capture.descriptor,
                    .title = u"Orders"_s,
                    .events = capture.events,
                    .transcript = capture.transcript,
                    .contexts = capture.contexts,
                    .assets = capture.assets,
                    .capturePolicy = capture.capturePolicy});
    };
    EXPECT_EQ(recoveryFailureOf([&] { store->consumeRestoredCapture(entry, {}, {}); }), Kind::busy);

    CaptureSessionResult capture = store->restoreCapture(entry, captures, now).capture;
    const VantleBundleResult whole = build(capture);
    EXPECT_FALSE(store->consumeRestoredCapture(entry, whole.zipPath, id(1)));
    EXPECT_EQ(store->entries(now).size(), 1);

    store->restoreCapture(entry, captures, now);
    damage(u"Captures/"_s + uuidText(capture.descriptor.id) + u"/assets/audio/original.m4a"_s);
    const VantleBundleResult changed = build(capture);
    EXPECT_FALSE(store->consumeRestoredCapture(entry, changed.zipPath, changed.bundleID));

    QDir(capture.workingDirectory).removeRecursively();
    store->restoreCapture(entry, captures, now);
    EXPECT_THROW(store->consumeRestoredCapture(entry, folder.path(u"none.zip"), whole.bundleID), FileError);
    EXPECT_EQ(store->entries(now).size(), 1);

    store->restoreCapture(entry, captures, now);
    EXPECT_TRUE(store->consumeRestoredCapture(entry, whole.zipPath, whole.bundleID));
    EXPECT_THAT(store->entries(now), IsEmpty());
    EXPECT_THAT(QDir(temporary).entryList({u"Pemble*"_s}), IsEmpty());
}

TEST_F(RecoveryStoreTest, RemovesRecordingsThatACrashLeftBesideTheirEntry) {
    const CaptureSessionResult capture = record();
    Files::copyFolder(capture.workingDirectory, folder.path(u"copy"));
    const QUuid entry = discard(capture).id;
    QDir().rename(folder.path(u"copy"), capture.workingDirectory);
    restart();
    store->finishArchiving(captures);
    EXPECT_FALSE(QFileInfo::exists(capture.workingDirectory));

    // One that the user has restored since stays, and so does one that has more than the entry.
    QDir().rmdir(captures);
    const QUuid earlier = discard(record(), now - 1h).id;
    const CaptureSessionResult restored = store->restoreCapture(earlier, captures, now).capture;
    restart();
    store->finishArchiving(captures);
    EXPECT_TRUE(QFileInfo::exists(restored.workingDirectory));
    store->restoreCapture(entry, captures, now);
    folder.write(u"Captures/"_s + uuidText(capture.descriptor.id) + u"/assets/new"_s);
    restart();
    store->finishArchiving(captures);
    EXPECT_TRUE(QFileInfo::exists(capture.workingDirectory));
}

TEST_F(RecoveryStoreTest, ShowsCopiesOfTheFilesOfARecording) {
    CaptureSessionResult capture = record();
    const QString session = u"Captures/"_s + uuidText(capture.descriptor.id) + u'/';
    QDir(capture.workingDirectory + u"/assets"_s).removeRecursively();
    capture.assets.clear();
    capture.audioPath.reset();
    for (const char* name : {"a/1.JPG", "b.heic", "c.tif", "d.flac", "e"})
        folder.write(session + QString::fromUtf8(name), name);
    const QUuid entry = discard(capture).id;

    auto preview = store->materializePreview(entry, now);
    const QString directory = preview->directory();
    std::vector<std::pair<QString, RecoveryPreviewItem::Kind>> shown;
    for (const RecoveryPreviewItem& item : preview->items()) {
        shown.emplace_back(item.id, item.kind);
        EXPECT_EQ(item.path, directory + u'/' + item.id);
        EXPECT_EQ(QFile::permissions(item.path) & ~(QFile::ReadUser | QFile::WriteUser | QFile::ExeUser),
                  QFile::ReadOwner);
    }
    using enum RecoveryPreviewItem::Kind;
    EXPECT_THAT(shown, ElementsAre(std::pair(u"raw-evidence/a/1.JPG"_s, image),
                                   std::pair(u"raw-evidence/b.heic"_s, image), std::pair(u"raw-evidence/c.tif"_s, file),
                                   std::pair(u"raw-evidence/d.flac"_s, audio), std::pair(u"raw-evidence/e"_s, file)));
    EXPECT_EQ(preview->items()[0].title, u"1.JPG"_s);
    EXPECT_FALSE(preview->warning());
    preview.reset();
    waitUntil([&] { return !QFileInfo::exists(directory); });
}
