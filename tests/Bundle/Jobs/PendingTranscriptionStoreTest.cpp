#include "Bundle/Jobs/PendingTranscriptionStore.h"
#include "Bundle/Jobs/RecordingLosses.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Uuid.h"
#include "Support/FileFailure.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QString markerName = u"/pending-transcription.json"_s;

class PendingTranscriptionStoreTest : public testing::Test {
  protected:
    /// A stopped recording with its narration and a picture.
    CaptureSessionResult recorded(int hour, SessionCompleteness completeness = SessionCompleteness::complete) const {
        const QUuid id = QUuid::createUuid();
        const QString session = u"Captures/"_s + uuidText(id);
        CaptureSessionResult capture{
            .descriptor = {.id = id, .startedAt = Date(std::chrono::hours(hour) + std::chrono::milliseconds(500))},
            .workingDirectory = folder.makeFolder(session),
            .completeness = completeness};
        for (const QString& path : {u"audio/original.m4a"_s, u"screens/1.png"_s}) {
            capture.assets.push_back(
                {.id = path, .sourcePath = folder.write(session + u'/' + path, "x"), .relativePath = path});
        }
        capture.assets[1].mimeType = u"image/png"_s;
        capture.audioPath = capture.assets[0].sourcePath;
        return capture;
    }

    CaptureSessionResult pending(int hour, SessionCompleteness completeness = SessionCompleteness::complete) const {
        CaptureSessionResult capture = recorded(hour, completeness);
        store.save(capture, u"Report"_s);
        return capture;
    }

    const TemporaryFolder folder;
    const QString root = folder.path("Captures");
    const PendingTranscriptionStore store{root};
};

QString markerOf(const CaptureSessionResult& capture) { return capture.workingDirectory + markerName; }

}  // namespace

TEST_F(PendingTranscriptionStoreTest, FindsUnfinishedRecordingsAgain) {
    EXPECT_EQ(store.scan().unreadableCount, 0);
    const CaptureSessionResult second = pending(500'010);
    const CaptureSessionResult first = pending(500'009);
    const CaptureSessionResult third = pending(500'011);
    recorded(500'000);
    store.save(third, u"每周报销"_s);

    const std::vector<PendingTranscriptionEntry> entries = PendingTranscriptionStore(root).entries();
    ASSERT_EQ(entries.size(), 3);
    EXPECT_EQ(entries[0].capture, first);
    EXPECT_EQ(entries[1].capture, second);
    EXPECT_EQ(entries[2].capture, third);
    EXPECT_EQ(entries[2].title, u"每周报销"_s);
    EXPECT_EQ(entries[2].id, third.descriptor.id);

    const auto before = folder.snapshot();
    store.finish(third.descriptor.id);
    store.finish(third.descriptor.id);
    EXPECT_EQ(store.entries().size(), 2);
    EXPECT_EQ(folder.snapshot().size(), before.size() - 1);
    EXPECT_EQ(fileFailureOf([&] { store.entry(third.descriptor.id); }), FileError::Kind::missing);
}

TEST_F(PendingTranscriptionStoreTest, ADamagedRecordingHidesNoOtherAndStaysAsItIs) {
    const CaptureSessionResult good = pending(1);
    const auto damage = [&](auto change) {
        const CaptureSessionResult capture = pending(2);
        change(capture);
        return capture;
    };
    const auto rewrite = [](const QByteArray& from, const QByteArray& to) {
        return [=](const CaptureSessionResult& capture) {
            QFile file(markerOf(capture));
            ASSERT_TRUE(file.open(QIODevice::ReadWrite));
            const QByteArray content = file.readAll();
            ASSERT_TRUE(content.contains(from));
            file.resize(0);
            file.seek(0);
            file.write(QByteArray(content).replace(from, to));
        };
    };
    const auto replaceByLink = [&](const QString& path) {
        const QString target = folder.path(u"elsewhere "_s + uuidText(QUuid::createUuid()));
        ASSERT_TRUE(QFile::rename(path, target) && QFile::link(target, path));
    };
    const std::vector<CaptureSessionResult> damaged{
        damage(rewrite("\"version\":1", "\"version\":2")),
        damage(rewrite("1.png", "../../1.png")),
        damage(rewrite("{", "")),
        damage([&](const auto& capture) { replaceByLink(capture.assets[1].sourcePath); }),
        damage([&](const auto& capture) { replaceByLink(markerOf(capture)); }),
        damage([&](const auto& capture) { replaceByLink(capture.workingDirectory); }),
        damage([&](const auto& capture) { QFile::resize(markerOf(capture), (32 << 20) + 1); }),
        // Of another recording.
        damage([&](const auto& capture) {
            QFile::remove(markerOf(capture));
            QFile::copy(markerOf(good), markerOf(capture));
        }),
        damage([&](const auto& capture) {
            QFile::rename(capture.workingDirectory, root + u'/' + uuidText(capture.descriptor.id).toLower());
        }),
    };
    folder.write(u"Captures/notes"_s + markerName, "not ours");

    const auto before = folder.snapshot();
    const PendingTranscriptionScan scan = store.scan();
    ASSERT_EQ(scan.entries.size(), 1);
    EXPECT_EQ(scan.entries[0].capture, good);
    EXPECT_EQ(scan.unreadableCount, std::ssize(damaged));
    for (const CaptureSessionResult& capture : damaged) {
        if (!Files::exists(capture.workingDirectory)) continue;
        EXPECT_THROW(store.save(capture, u"new"_s), Error);
        EXPECT_THROW(store.finish(capture.descriptor.id), Error);
    }
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(PendingTranscriptionStoreTest, ARecordingGoesOnWithoutTheFilesThatItHasLost) {
    for (const SessionCompleteness completeness : {SessionCompleteness::partial, SessionCompleteness::complete}) {
        CaptureSessionResult capture = pending(1, completeness);
        const QString picture = capture.assets[1].sourcePath;
        QFile::remove(picture);
        const QUuid id = capture.descriptor.id;
        if (completeness == SessionCompleteness::complete) {
            capture.completeness = SessionCompleteness::partial;
            capture.failureReasons = {RecordingLosses::file(capture.assets[1])};
            EXPECT_TRUE(RecordingLosses::message(capture).contains(u'1'));
        }
        EXPECT_EQ(store.entry(id).capture, capture);
        folder.write(QDir(folder.path()).relativeFilePath(picture), "");
        EXPECT_EQ(store.entry(id).capture, capture) << "an empty picture is as good as none";
        QFile::remove(picture);
        store.save(capture, u"It can still be named"_s);
        EXPECT_EQ(store.entry(id).capture, capture);
        EXPECT_EQ(store.entries().size(), 1);
        QFile::link(folder.path("nowhere"), picture);
        EXPECT_THROW(store.entry(id), RecoveryStoreError);
        EXPECT_THAT(store.entries(), testing::IsEmpty());
    }
}

TEST_F(PendingTranscriptionStoreTest, WhatWasKeptBeforeTakesThePlaceOfADamagedRecord) {
    CaptureSessionResult running = recorded(1, SessionCompleteness::partial);
    running.stopReason = CaptureStopReason::applicationTermination;
    running.failureReasons = {u"The application ended during the recording."_s};
    store.saveRunning(running);
    store.save(running, u"Report"_s);
    CaptureSessionResult alone = pending(2);
    const QString sound = folder.write(u"Captures/%1/assets/audio/original.m4a"_s.arg(uuidText(alone.descriptor.id)));
    for (const CaptureSessionResult& capture : {running, alone}) {
        folder.write(QDir(folder.path()).relativeFilePath(markerOf(capture)), R"({"version":1,"snap)");
    }
    EXPECT_EQ(store.scan().unreadableCount, 2);

    const PendingTranscriptionStore next(root);
    EXPECT_EQ(next.recoverInterrupted({alone.descriptor.id}, u"zh-CN"_s).size(), 2);
    running.stopReason = CaptureStopReason::user;
    running.failureReasons = {RecordingLosses::record()};
    EXPECT_EQ(next.entry(running.descriptor.id).capture, running);
    const CaptureSessionResult found = next.entry(alone.descriptor.id).capture;
    EXPECT_EQ(found.audioPath, sound);
    EXPECT_EQ(found.descriptor.localeIdentifier, u"zh-CN");
    EXPECT_EQ(found.assets.size(), 2) << "the narration and the picture";
    EXPECT_FALSE(RecordingLosses::message(found).isEmpty());
    EXPECT_EQ(next.scan().unreadableCount, 0);
    EXPECT_EQ(QDir(alone.workingDirectory).entryList({u"damaged record*"_s}).size(), 1);
    EXPECT_THAT(next.recoverInterrupted(), testing::IsEmpty());
}

TEST_F(PendingTranscriptionStoreTest, WritesOnlyIntoTheFolderOfTheRecording) {
    CaptureSessionResult elsewhere = recorded(1);
    elsewhere.workingDirectory = folder.makeFolder("Captures/other");
    CaptureSessionResult foreign = recorded(1);
    foreign.assets[1].sourcePath = folder.write("secret.png");
    CaptureSessionResult deleted = recorded(1);
    QDir(deleted.workingDirectory).removeRecursively();

    const auto before = folder.snapshot();
    for (const CaptureSessionResult& capture : {elsewhere, foreign, deleted}) {
        EXPECT_THROW(store.save(capture, u"Report"_s), Error);
    }
    store.finish(deleted.descriptor.id);
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(PendingTranscriptionStoreTest, ARecordingThatWasRunningWhenTheProcessEndedIsPendingAfterwards) {
    const CaptureSessionResult running = recorded(1, SessionCompleteness::partial);
    store.saveRunning(running);
    const CaptureSessionResult stopped = pending(2);
    store.saveRunning(stopped);
    EXPECT_EQ(store.entries().size(), 1);

    const PendingTranscriptionStore next(root);
    EXPECT_THAT(next.recoverInterrupted(), testing::ElementsAre(running));
    EXPECT_EQ(next.entries().size(), 2);
    EXPECT_EQ(next.entry(stopped.descriptor.id).title, u"Report"_s);
    EXPECT_THAT(next.recoverInterrupted(), testing::IsEmpty());
}

TEST_F(PendingTranscriptionStoreTest, ARecordingThatWasCutOffIsAsLongAsItsNarrationWasWritten) {
    CaptureSessionResult running = recorded(1, SessionCompleteness::partial);
    running.descriptor.endedAt = running.descriptor.startedAt + 5s;
    store.saveRunning(running);
    const auto written = QFileInfo(RecordingPlaces::runningMarker(running.workingDirectory)).lastModified();
    QFile narration(*running.audioPath);
    ASSERT_TRUE(narration.open(QIODevice::ReadWrite));
    ASSERT_TRUE(narration.setFileTime(written.addSecs(4), QFileDevice::FileModificationTime));
    narration.close();
    const auto lengthAfter = [&] {
        return store.entry(running.descriptor.id).capture.descriptor.durationMilliseconds();
    };
    store.recoverInterrupted();
    EXPECT_NEAR(lengthAfter().value(), 9000, 1);
    store.recoverInterrupted();
    EXPECT_NEAR(lengthAfter().value(), 9000, 1) << "whenever the program starts";
}

TEST_F(PendingTranscriptionStoreTest, EveryRecordingIsShownOrGoneAfterTheStart) {
    const PendingTranscriptionStore next(RecordingPlaces(root, folder.path("Recovery")));
    const CaptureSessionResult onlyBegun = recorded(1);
    QFile::remove(onlyBegun.assets[1].sourcePath);
    const CaptureSessionResult inAJob = recorded(2);
    const CaptureSessionResult withoutItsJob = pending(3);
    const CaptureSessionResult failed = pending(4);
    for (const CaptureSessionResult& capture : {withoutItsJob, failed}) {
        const QUuid& id = capture.descriptor.id;
        folder.makeFolder(u"Recovery/"_s + uuidText(id));
        ASSERT_TRUE(QFile::rename(capture.workingDirectory, next.places().preservedFolder(id)));
    }

    EXPECT_THAT(next.recoverInterrupted({inAJob.descriptor.id, failed.descriptor.id}), testing::IsEmpty());
    const auto stageOf = [&](const CaptureSessionResult& capture) {
        return next.places().find(capture.descriptor.id).stage;
    };
    EXPECT_EQ(stageOf(onlyBegun), RecordingStage::gone);
    EXPECT_EQ(stageOf(inAJob), RecordingStage::beginning);
    EXPECT_EQ(stageOf(failed), RecordingStage::preserved);
    EXPECT_EQ(next.entry(failed.descriptor.id).capture.assets[0].sourcePath,
              next.places().preservedFolder(failed.descriptor.id) + u"/audio/original.m4a"_s);
    const auto shown = next.entries();
    ASSERT_EQ(shown.size(), 1);
    EXPECT_EQ(shown[0].capture, withoutItsJob);
}

TEST_F(PendingTranscriptionStoreTest, OnlyWhatHadJustBegunGoesWithoutItsRecord) {
    struct Case {
        const char* name;
        QString path;
        qsizetype byteSize;
        bool isKept;
    };
    const QString sound = u"assets/audio/original.m4a"_s;
    const Case cases[] = {
        {"nothing", u"assets/notes.txt"_s, 100'000, false},
        {"a moment of sound", sound, 1'000, false},
        {"sound", sound, 100'000, true},
        {"a picture", u"assets/screens/1.png"_s, 100, true},
        {"a picture that a power failure has emptied", u"assets/screens/1.png"_s, 0, false},
    };
    for (const auto& [name, path, byteSize, isKept] : cases) {
        SCOPED_TRACE(name);
        const QUuid id = QUuid::createUuid();
        const QString file = folder.write(u"Captures/%1/"_s.arg(uuidText(id)) + path, QByteArray(byteSize, 'x'));
        EXPECT_EQ(store.recoverInterrupted().size(), isKept ? 1 : 0);
        EXPECT_EQ(Files::exists(file), isKept);
        if (isKept) EXPECT_EQ(store.entry(id).capture.assets.at(0).sourcePath, file);
    }
    EXPECT_EQ(store.entries().size(), 2);
    EXPECT_THAT(store.recoverInterrupted(), testing::IsEmpty());
}

TEST_F(PendingTranscriptionStoreTest, AFailedRecordingComesBackThoughAllOthersAreGone) {
    const PendingTranscriptionStore next(RecordingPlaces(root, folder.path("Recovery")));
    const CaptureSessionResult failed = pending(1);
    const QUuid& id = failed.descriptor.id;
    folder.makeFolder(u"Recovery/"_s + uuidText(id));
    ASSERT_TRUE(QFile::rename(failed.workingDirectory, next.places().preservedFolder(id)));
    ASSERT_TRUE(QDir(root).removeRecursively());
    next.recoverInterrupted();
    ASSERT_EQ(next.entries().size(), 1);
    EXPECT_EQ(next.entries()[0].capture, failed);
}
