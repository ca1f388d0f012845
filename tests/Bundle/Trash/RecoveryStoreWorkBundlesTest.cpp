#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Uuid.h"
#include "Support/Demonstration.h"
#include "Support/EventLoop.h"
#include "Support/Evidence.h"
#include "Support/RecoveryFailure.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Kind = RecoveryStoreError::Kind;
using State = RecoveryManifest::State;

class RecoveryStoreWorkBundlesTest : public testing::Test {
  protected:
    RecoveryManifest stage(const VantleTaskRecord& record, const QString& path) {
        return store->stageWorkBundles({{record, path, place}}, now).front().take();
    }
    RecoveryManifest stage() { return stage(task, archive); }
    void restart() { store.emplace(folder.path(u"trash"), temporary); }

    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder(u"temporary");
    const QString archive = folder.write("task.zip", "archive");
    const VantleTaskRecord task{.id = id(42),
                                .title = u"Orders"_s,
                                .createdAt = Date(1'700'000'000s),
                                .zipFileName = VantleTaskRecord::archiveName(id(42)),
                                .sessionDurationMs = 7};
    const RecoveryLayoutHint place{.isPinned = true, .followingTaskID = id(43), .indexInGroup = 3};
    const Date now{1'750'000'000s};
    std::optional<RecoveryStore> store{std::in_place, folder.path(u"trash"), temporary};
};

}  // namespace

TEST_F(RecoveryStoreWorkBundlesTest, MovesATaskInTwoPhasesEachWay) {
    const RecoveryManifest staged = stage();
    EXPECT_EQ(staged.workBundle->record, task);
    EXPECT_EQ(staged.workBundle->layoutHint, place);
    EXPECT_EQ(staged.workBundle->archiveSHA256, VantleFileHash::hexDigest("archive"));
    EXPECT_THAT(store->entries(now), IsEmpty());
    EXPECT_THAT(store->interruptedWorkBundleTransactions(), IsEmpty());
    EXPECT_THAT(store->knownWorkBundleIDs(), ElementsAre(task.id));

    restart();
    EXPECT_THAT(store->interruptedWorkBundleTransactions(), ElementsAre(staged));
    EXPECT_THAT(store->entries(now + 8 * 24h), IsEmpty());
    EXPECT_EQ(recoveryFailureOf([&] { store->beginWorkBundleRestore(staged.id, now); }), Kind::busy);
    EXPECT_EQ(recoveryFailureOf([&] { store->permanentlyDelete({staged.id}); }), Kind::busy);
    EXPECT_EQ(QFileInfo(store->workBundleArchive(staged.id)).fileName(), task.zipFileName);

    store->finishWorkBundleDeletions({staged.id});
    EXPECT_THAT(store->entries(now), ElementsAre(staged.summary()));
    EXPECT_EQ(staged.summary().originalCreatedAt, task.createdAt);
    EXPECT_EQ(staged.summary().durationMs, 7);

    const auto [snapshot, path] = store->beginWorkBundleRestore(staged.id, now);
    EXPECT_EQ(snapshot, *staged.workBundle);
    EXPECT_EQ(VantleFileHash::hexDigest(path), snapshot.archiveSHA256);
    EXPECT_EQ(recoveryFailureOf([&] { store->beginWorkBundleRestore(staged.id, now); }), Kind::busy);
    store->releaseWorkBundleEntry(staged.id);
    ASSERT_EQ(store->interruptedWorkBundleTransactions().size(), 1);
    EXPECT_EQ(store->interruptedWorkBundleTransactions()[0].state, State::restoringWorkBundle);
    store->discardWorkBundleEntry(staged.id);
    EXPECT_THAT(store->knownWorkBundleIDs(), IsEmpty());
    EXPECT_EQ(recoveryFailureOf([&] { store->discardWorkBundleEntry(staged.id); }), Kind::unsafePath);
    EXPECT_EQ(folder.read("task.zip"), "archive");
}

TEST_F(RecoveryStoreWorkBundlesTest, ShowsATaskWhoseManifestIsLostAndRestoresItWhenItsZIPIsWhole) {
    Demonstration recording(folder, u"Orders of the week"_s, u"en_GB"_s);
    recording.say(u"I check the orders."_s);
    const VantleBundleResult bundle = VantleBundleBuilder(SystemClock(), temporary).build(recording.finish());
    const VantleTaskRecord whole{
        .id = bundle.bundleID, .title = u"Orders"_s, .zipFileName = VantleTaskRecord::archiveName(bundle.bundleID)};
    const QUuid wholeEntry = stage(whole, bundle.zipPath).id;
    const QUuid damagedEntry = stage().id;  // its archive is none
    for (const QUuid& id : {wholeEntry, damagedEntry}) {
        store->finishWorkBundleDeletions({id});
        folder.write(u"trash/"_s + uuidText(id) + u"/recovery.json"_s, "{\"title\": \"Ord");
    }
    restart();
    const Date today = std::chrono::system_clock::now();
    QStringList titles;
    for (const RecoveryEntrySummary& entry : store->entries(today)) titles.append(entry.title);
    titles.sort();
    EXPECT_EQ(titles, (QStringList{u"Orders of the week"_s, u"Recovered Vantle "_s + uuidText(task.id).first(8)}));

    const auto [snapshot, path] = store->beginWorkBundleRestore(wholeEntry, today);
    EXPECT_EQ(snapshot.record.id, bundle.bundleID);
    EXPECT_EQ(VantleFileHash::hexDigest(path), VantleFileHash::hexDigest(bundle.zipPath));
    EXPECT_EQ(recoveryFailureOf([&] { store->beginWorkBundleRestore(damagedEntry, today); }), Kind::changedEvidence);
    store->permanentlyDelete({damagedEntry});
    EXPECT_FALSE(QFileInfo::exists(folder.path(u"trash/"_s + uuidText(damagedEntry))));
}

TEST_F(RecoveryStoreWorkBundlesTest, RefusesWhatItCantTrust) {
    VantleTaskRecord renamed = task;
    renamed.zipFileName = renamed.zipFileName.toLower();
    EXPECT_EQ(recoveryFailureOf([&] { stage(renamed, archive); }), Kind::unsafePath);
    const QString link = folder.makeLink("link.zip", archive);
    EXPECT_EQ(recoveryFailureOf([&] { stage(task, link); }), Kind::unsafePath);
    EXPECT_FALSE(QFileInfo::exists(folder.path(u"trash")));

    const QUuid entry = stage().id;
    store->finishWorkBundleDeletions({entry});
    EXPECT_EQ(recoveryFailureOf([&] { store->beginWorkBundleRestore(entry, now + 7 * 24h); }), Kind::expired);
    folder.write(u"trash/"_s + uuidText(entry) + u"/work-bundle/"_s + task.zipFileName, "altered");
    EXPECT_EQ(recoveryFailureOf([&] { store->beginWorkBundleRestore(entry, now); }), Kind::changedEvidence);
    EXPECT_EQ(recoveryFailureOf([&] { store->workBundleArchive(entry); }), Kind::changedEvidence);
    EXPECT_EQ(store->entries(now).size(), 1);
}

TEST_F(RecoveryStoreWorkBundlesTest, ShowsTheMediaOfAWorkBundle) {
    Demonstration demonstration(folder, u"Orders"_s, u"en_GB"_s);
    demonstration.say(u"I check the orders."_s);
    const QString bundle = VantleBundleBuilder(SystemClock(), temporary).build(demonstration.finish()).zipPath;
    const auto preview = [&](const QString& path, const StopCheck& check = {}) {
        const QUuid entry = stage(task, path).id;
        store->finishWorkBundleDeletions({entry});
        return store->materializePreview(entry, now, check);
    };

    using enum RecoveryPreviewItem::Kind;
    const auto whole = preview(bundle);
    EXPECT_FALSE(whole->warning());
    ASSERT_EQ(whole->items().size(), 4);
    EXPECT_EQ(whole->items()[0].kind, archive);
    EXPECT_EQ(whole->items()[1].id, u"media:audio-original"_s);
    EXPECT_EQ(whole->items()[1].title, u"Orders recording.m4a"_s);
    EXPECT_EQ(whole->items()[1].kind, audio);
    EXPECT_EQ(whole->items()[2].kind, screenshot);
    EXPECT_TRUE(QFileInfo::exists(whole->items()[3].path));

    const auto damaged = preview(this->archive);
    EXPECT_EQ(damaged->items().size(), 1);
    EXPECT_TRUE(damaged->warning());

    // Cancelled as soon as the media are being extracted.
    const auto previews = [&] { return QDir(temporary).entryList({u"Pemble-Recovery-Preview-*"_s}); };
    const StopCheck cancelled([&] {
        for (const QString& name : previews()) {
            if (QFileInfo::exists(temporary + u'/' + name + u"/media"_s) && !whole->directory().endsWith(name)) {
                throw CancelledError();
            }
        }
    });
    EXPECT_THROW(preview(bundle, cancelled), CancelledError);
    waitUntil([&] { return previews().size() == 2; });
}
