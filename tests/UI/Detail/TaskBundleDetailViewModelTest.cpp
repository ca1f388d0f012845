#include "Bundle/Build/VantleBundleBuilder.h"
#include "Capture/Transcription/TranscriptEvents.h"
#include "Core/Files/FileError.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Support/BundleFiles.h"
#include "Support/Demonstration.h"
#include "Support/HeicFile.h"
#include "Support/RunAsync.h"
#include "Support/WavFile.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

#include <QFile>
#include <QImage>
#include <QPainter>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using LoadState = TaskBundleDetailViewModel::LoadState;

namespace {

class TaskBundleDetailViewModelTest : public testing::Test {
  protected:
    VantleBundleResult build() const {
        Demonstration recording(folder, u"Expenses"_s, u"en_GB"_s);
        recording.say(u"Put the price into the report."_s);
        recording.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox-esr"_s, .title = u"Flights"_s});
        recording.copy(u"1250"_s);
        return VantleBundleBuilder(clock, folder.path()).build(recording.finish());
    }
    std::unique_ptr<TaskBundleDetailViewModel> open(const QUuid& taskID) { return open(taskID, bundle.zipPath); }
    std::unique_ptr<TaskBundleDetailViewModel> open(const QUuid& taskID, const QString& archive,
                                                    std::optional<VantleTaskTitleOrigin> titleOrigin = {}) {
        const auto save = [this](VantleBundleDraft draft, const TaskBundleChanges::Then&) -> Async<> {
            if (!failure.isEmpty()) throw Error(failure);
            saved.push_back(draft);
            co_return;
        };
        auto page = std::make_unique<TaskBundleDetailViewModel>(
            clock, unsaved, VantleTaskRecord{.id = taskID, .titleOrigin = titleOrigin}, archive,
            [this](const QString&) { return isWrittenHere; }, folder.path(), save, transcribe);
        waitUntil([&] { return page->loadState() == LoadState::Loaded || page->loadState() == LoadState::Failed; });
        return page;
    }
    static void save(TaskBundleChanges& changes) {
        changes.save();
        waitUntil([&] { return !changes.isSaving(); });
    }

    SystemClock clock;
    const TemporaryFolder folder;
    const VantleBundleResult bundle = build();
    UnsavedChanges unsaved{clock, folder.path("unsaved")};
    std::vector<VantleBundleDraft> saved;
    QString failure;
    bool isWrittenHere = true;
    NoteTexts::Transcribe transcribe = [](QString) -> Async<std::optional<SpokenText>> { co_return std::nullopt; };
};

}  // namespace

TEST_F(TaskBundleDetailViewModelTest, SavesTheTextsThatTheUserHasLeftOnTheScreen) {
    const auto page = open(bundle.bundleID);
    ASSERT_EQ(page->loadState(), LoadState::Loaded) << page->property("loadErrorMessage").toString().toStdString();
    TaskBundleChanges& changes = *page->changes();
    const QString original = changes.workflowText();
    save(changes);
    changes.updateWorkflow(u" \n"_s);
    EXPECT_THAT(changes.obstacles().saving.toStdString(), testing::HasSubstr("cannot be empty"));
    save(changes);
    EXPECT_THAT(saved, testing::IsEmpty());

    changes.updateWorkflow(u"1. Open the report\n"_s);
    failure = u"disk full"_s;
    changes.announceRevision(u"Report"_s);
    save(changes);
    EXPECT_EQ(changes.property("savedTitle").toString(), QString()) << "the failure stands alone";
    EXPECT_TRUE(changes.hasUnsavedChanges());
    EXPECT_THAT(changes.saveErrorMessage().toStdString(), testing::HasSubstr("disk full"));

    failure.clear();
    save(changes);
    EXPECT_FALSE(changes.hasUnsavedChanges());
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].userWorkflow(), u"1. Open the report\n");
    EXPECT_EQ(saved[0].userTaskInstruction(), std::nullopt);

    changes.updateWorkflow(original);
    changes.updateTaskInstruction(u"Report the price"_s);
    save(changes);
    ASSERT_EQ(saved.size(), 2);
    EXPECT_EQ(saved[1].userWorkflow(), std::nullopt);
    EXPECT_EQ(saved[1].userTaskInstruction(), u"Report the price");
}

TEST_F(TaskBundleDetailViewModelTest, ABundleFromElsewhereIsHandedOverOnlyOnceItIsSavedAnew) {
    for (const bool isOwn : {true, false}) {
        isWrittenHere = isOwn;
        const auto page = open(bundle.bundleID);
        EXPECT_EQ(page->isReadyForManualDelivery(), isOwn);
        EXPECT_EQ(page->changes()->obstacles().upgrade.isEmpty(), !isOwn);
        EXPECT_EQ(page->readOnlyReason(), u"");
    }
    const auto page = open(bundle.bundleID);
    page->changes()->upgrade();
    waitUntil([&] { return !page->changes()->isSaving(); });
    EXPECT_THAT(saved, testing::SizeIs(1));
}

TEST_F(TaskBundleDetailViewModelTest, TakesFilesIntoTheDraftAndOutAgain) {
    const auto page = open(bundle.bundleID);
    const QString good = folder.path("good.png");
    QImage(300, 200, QImage::Format_RGB32).save(good);
    const QString cutOff = folder.write(u"cut off.png", folder.read(u"good.png").first(100));
    const QString link = folder.makeLink(u"link.png", good);
    TaskBundleChanges& changes = *page->changes();
    changes.importSupplements({link, cutOff, good, folder.path(u"gone.png")}, VantleBundleSupplementKind::screenshot);
    EXPECT_EQ(changes.checkMessage(), u"Checking 4 files…");
    EXPECT_TRUE(changes.isEditing());
    save(changes);
    ASSERT_EQ(saved.size(), 1) << "it waits for the files";
    EXPECT_EQ(saved[0].supplements().size(), 1);
    EXPECT_EQ(saved[0].supplements()[0].originalFileName, u"good.png");
    EXPECT_THAT(changes.mediaErrorMessage().toStdString(),
                testing::AllOf(testing::StartsWith("2 "), testing::HasSubstr("cut off.png")));

    changes.importSupplements({good}, VantleBundleSupplementKind::screenshot);
    changes.discardChanges();
    waitUntil([&] { return changes.checkMessage().isEmpty(); });
    EXPECT_TRUE(changes.draft()->supplements().empty());
    EXPECT_FALSE(changes.isEditing());
    EXPECT_EQ(changes.mediaErrorMessage(), QString());
}

TEST_F(TaskBundleDetailViewModelTest, TakesThePhotosOfAnIPhoneUprightAsJpeg) {
    const auto page = open(bundle.bundleID);
    QImage photo(64, 32, QImage::Format_RGB32);
    photo.fill(Qt::blue);
    QPainter(&photo).fillRect(0, 0, 32, 32, Qt::red);
    writeHeic(folder.path("IMG_1.HEIC"), photo, heif_orientation_rotate_90_cw);
    const QByteArray whole = folder.read("IMG_1.HEIC");
    const QString cutOff = folder.write("IMG_2.HEIC", whole.first(whole.size() - 20));
    TaskBundleChanges& changes = *page->changes();
    changes.importSupplements({cutOff, folder.path("IMG_1.HEIC")}, VantleBundleSupplementKind::screenshot);
    waitUntil([&] { return changes.checkMessage().isEmpty(); });
    EXPECT_THAT(changes.mediaErrorMessage().toStdString(), testing::EndsWith("not supported: IMG_2.HEIC"));

    ASSERT_EQ(changes.draft()->supplements().size(), 1);
    const VantleBundleSupplement& added = changes.draft()->supplements()[0];
    EXPECT_EQ(added.originalFileName, u"IMG_1.jpg");
    const QImage kept(added.sourcePath, "JPEG");
    ASSERT_EQ(kept.size(), QSize(32, 64));
    EXPECT_GT(kept.pixelColor(16, 8).red(), 200) << "what was left is at the top";
    EXPECT_GT(kept.pixelColor(16, 56).blue(), 200);
}

TEST_F(TaskBundleDetailViewModelTest, SavesWhatIsSaidInANote) {
    Promise<std::optional<SpokenText>> heard;
    int asked = 0;
    transcribe = [&](QString) -> Async<std::optional<SpokenText>> {
        ++asked;
        co_return co_await heard.future();
    };
    const SpokenText rule{u"Leave out every member who left."_s, true};
    auto page = open(bundle.bundleID);
    page->changes()->importSupplements({folder.write("note.wav", wavFile(1000))}, VantleBundleSupplementKind::audio);
    page->changes()->save();
    waitUntil([&] { return asked == 1; });
    EXPECT_TRUE(page->changes()->isSaving());
    failure = u"disk full"_s;
    heard.resolve(rule);
    waitUntil([&] { return !page->changes()->isSaving(); });
    EXPECT_EQ(page->changes()->draft()->supplements().at(0).transcript, rule);

    failure.clear();
    page = open(bundle.bundleID);
    page->changes()->takeUpEarlierChanges();
    save(*page->changes());
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].supplements().at(0).transcript, rule);
    EXPECT_EQ(asked, 1) << "it is kept with the changes";

    page->changes()->correctWords(saved[0].supplements()[0].id, u"Leave out every member who laughed."_s);
    save(*page->changes());
    ASSERT_EQ(saved.size(), 2);
    EXPECT_EQ(saved[1].supplements().at(0).transcript->words, u"Leave out every member who laughed.");
}

TEST_F(TaskBundleDetailViewModelTest, HasANoteUnderstoodAtTheLatestWhenItIsSaved) {
    const SpokenText rule{u"Leave out every member who left."_s};
    int asked = 0;
    transcribe = [&](const QString& path) -> Async<std::optional<SpokenText>> {
        if (++asked == 1) throw FileError(FileError::Task::write, path, ENOSPC);
        co_return rule;
    };
    const auto page = open(bundle.bundleID);
    page->changes()->importSupplements({folder.write("note.wav", wavFile(1000))}, VantleBundleSupplementKind::audio);
    waitUntil([&] { return asked == 1; });
    save(*page->changes());
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].supplements().at(0).transcript, rule);
}

TEST_F(TaskBundleDetailViewModelTest, SavesANoteWithoutItsTextWhenThereIsNoneOrTheUserGoesOn) {
    const QString note = folder.write("note.wav", wavFile(1000));
    transcribe = [](QString) -> Async<std::optional<SpokenText>> {
        throw Error(u"crashed"_s);
        co_return std::nullopt;
    };
    auto page = open(bundle.bundleID);
    page->changes()->importSupplements({note}, VantleBundleSupplementKind::audio);
    save(*page->changes());
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].supplements().at(0).transcript, std::nullopt);

    const Promise<std::optional<SpokenText>> never;
    bool isAsked = false, isLeft = false;
    transcribe = [&](QString) -> Async<std::optional<SpokenText>> {
        isAsked = true;
        co_return co_await never.future();
    };
    const std::function<void(TaskBundleChanges&)> interruptions[] = {
        [&](TaskBundleChanges& changes) { changes.putAside([&] { isLeft = true; }); },
        [](TaskBundleChanges& changes) { changes.set(&TaskPageState::isRecording, true); },
    };
    for (const auto& interrupt : interruptions) {
        saved.clear();
        isAsked = false;
        unsaved.forget(bundle.bundleID);
        page = open(bundle.bundleID);
        page->changes()->importSupplements({note}, VantleBundleSupplementKind::audio);
        page->changes()->save();
        waitUntil([&] { return isAsked; });
        interrupt(*page->changes());
        waitUntil([&] { return isLeft && !page->changes()->isSaving(); });
        EXPECT_EQ(saved.size(), 1);
    }
}

TEST_F(TaskBundleDetailViewModelTest, ShowsABundleOfAnotherTaskWithoutChangingIt) {
    const auto page = open(QUuid::createUuid());
    EXPECT_EQ(page->loadState(), LoadState::Loaded);
    EXPECT_NE(page->readOnlyReason(), QString());
    EXPECT_FALSE(page->canEditWorkflow());
    EXPECT_FALSE(page->isReadyForManualDelivery());
    page->changes()->updateWorkflow(u"Other steps"_s);
    EXPECT_FALSE(page->changes()->hasUnsavedChanges());
}

TEST_F(TaskBundleDetailViewModelTest, WarnsOfASecretThatWasCopied) {
    EXPECT_EQ(open(bundle.bundleID)->secretsNotice().title, QString());
    Demonstration recording(folder, u"Log in"_s, u"en_GB"_s);
    recording.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox-esr"_s, .title = u"Log in"_s});
    recording.copy(u"password: correct-horse"_s);
    const VantleBundleResult built = VantleBundleBuilder(clock, folder.path()).build(recording.finish());
    const SecretsNotice notice = open(built.bundleID, built.zipPath)->secretsNotice();
    EXPECT_EQ(notice.title, u"This bundle may contain a password or key");
    EXPECT_THAT(notice.message.toStdString(), testing::StartsWith("Found in the text copied at 0:04. "));
}

TEST_F(TaskBundleDetailViewModelTest, IsHandedOverWhenTheUserHasNamedIt) {
    EXPECT_TRUE(open(bundle.bundleID)->isReadyForManualDelivery()) << "from before names had an origin";
    const auto page = open(bundle.bundleID, bundle.zipPath, VantleTaskTitleOrigin::automatic);
    EXPECT_FALSE(page->isReadyForManualDelivery());
}

TEST_F(TaskBundleDetailViewModelTest, TellsOfABundleThatNothingCanMakeReady) {
    EXPECT_EQ(open(bundle.bundleID)->unavailableReason(), QString());
    BundleFiles files = unpacked(bundle.zipPath);
    files[u"task.json"_s].replace("\"mode\":\"", "\"mode\":\"other-");
    files[u"checksums.sha256"_s] = checksums(files);
    const auto page = open(bundle.bundleID, folder.write("changed.zip", packed(files)));
    EXPECT_EQ(page->readOnlyReason(), QString());
    EXPECT_FALSE(page->isReadyForManualDelivery());
    EXPECT_EQ(page->unavailableReason(), u"This work bundle can't be handed to AI");
}

TEST_F(TaskBundleDetailViewModelTest, ReadsADamagedBundleAgainWhenItIsWhole) {
    const QString kept = bundle.zipPath + u".kept"_s;
    ASSERT_TRUE(QFile::rename(bundle.zipPath, kept));
    const auto page = open(bundle.bundleID);
    EXPECT_EQ(page->loadState(), LoadState::Failed);
    EXPECT_NE(page->property("loadErrorMessage").toString(), QString());
    ASSERT_TRUE(QFile::copy(kept, bundle.zipPath) && QFile::resize(bundle.zipPath, 1000));
    page->reload();
    runPendingEvents();
    waitUntil([&] { return page->loadState() == LoadState::Failed; });
    EXPECT_EQ(
        page->property("loadErrorMessage").toString(),
        u"The content could not be read safely: Its file is damaged. Put an undamaged copy in its place, or record "
        u"the task again.");
    ASSERT_TRUE(QFile::remove(bundle.zipPath) && QFile::rename(kept, bundle.zipPath));
    page->reload();
    waitUntil([&] { return page->loadState() == LoadState::Loaded; });
    EXPECT_TRUE(page->canEditWorkflow());
}

TEST_F(TaskBundleDetailViewModelTest, TellsSilenceFromSpeechThatWasNotUnderstoodOrMayNotBeTheUsers) {
    enum class Heard { Nothing, NotAwaited, WithoutModel, Loudspeakers, Lost };
    using enum Heard;
    for (const Heard heard : {Nothing, NotAwaited, WithoutModel, Loudspeakers, Lost}) {
        Demonstration recording(folder, u"Expenses"_s, u"zh_CN"_s);
        recording.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox-esr"_s, .title = u"Flights"_s});
        recording.copy(u"1250"_s);
        VantleBundleBuildRequest request = recording.finish();
        CaptureSessionResult transcribed;
        if (heard == NotAwaited) addTranscriptionFailure(transcribed, u"The user went on."_s);
        if (heard == WithoutModel) {
            addTranscriptionFailure(transcribed, TranscriptionFailures::lackOfEngine(u"No speech engine."_s));
        }
        if (heard == Lost) addTranscriptionFailure(transcribed, TranscriptionFailures::lostNarration());
        request.failureReasons = transcribed.failureReasons;
        if (heard == Loudspeakers) {
            request.transcript.push_back({.id = QUuid::createUuid(),
                                          .endMs = 1,
                                          .text = u"请更新报价单"_s,
                                          .isFinal = true,
                                          .mayBeFromLoudspeakers = true});
        }
        const VantleBundleResult built = VantleBundleBuilder(clock, folder.path()).build(request);
        const auto page = open(built.bundleID, built.zipPath);
        EXPECT_TRUE(page->requiresNoNarrationConfirmation());
        EXPECT_EQ(page->hasTranscriptionFailure(), heard != Nothing && heard != Loudspeakers);
        EXPECT_EQ(page->lacksSpeechModel(), heard == WithoutModel);
        EXPECT_EQ(page->isNarrationLost(), heard == Lost);
        EXPECT_EQ(!page->originalNarration().isEmpty(), heard == Loudspeakers);
    }
}
