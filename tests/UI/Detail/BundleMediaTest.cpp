#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Editing/SupplementStaging.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Paths.h"
#include "Support/Demonstration.h"
#include "Support/FailingCall.h"
#include "Support/FullDisk.h"
#include "Support/RunAsync.h"
#include "Support/Sound.h"
#include "Support/WavFile.h"
#include "UI/Media/KeyFrames.h"
#include "UI/Media/ScreenshotPreviews.h"
#include "UI/Media/Supplements.h"
#include "UI/Media/TaskBundleSupplementAudioRecorder.h"

#include <QDirIterator>
#include <QImage>

#include <gmock/gmock.h>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

/// A microphone that hears the same tone all the time, in the format of a good one.
class Tone final : public Microphone {
  public:
    explicit Tone(bool doOtherProgramsSpeak = false) : doOtherProgramsSpeak_(doOtherProgramsSpeak) {}

    PcmBuffer read(const std::stop_token& stop) override {
        std::this_thread::sleep_for(50ms);
        if (stop.stop_requested()) throw CancelledError();
        PcmBuffer sound{.sampleRate = 48'000, .channelCount = 2, .samples = std::vector<float>(4800)};
        for (float& sample : sound.samples) sample = 0.5F * float(std::sin(0.03 * moment_++));
        return sound;
    }
    bool hasHeardLoudspeakers() override { return doOtherProgramsSpeak_; }

  private:
    const bool doOtherProgramsSpeak_;
    int moment_ = 0;
};

/// The page of a work bundle with several screenshots.
class BundleMediaTest : public testing::Test {
  protected:
    void SetUp() override {
        waitUntil([this] { return viewModel.loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
        frames.setViewModel(&viewModel);
    }

    VantleBundleResult build() const {
        Demonstration recording(folder, u"Expenses"_s, u"en_GB"_s);
        recording.say(u"Put the price into the report."_s);
        recording.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox-esr"_s, .title = u"Flights"_s});
        recording.copy(u"1250"_s);
        recording.press(u"paste"_s);
        recording.mark();
        return VantleBundleBuilder(clock, folder.path()).build(recording.finish());
    }
    KeyFrame frame(std::size_t index) const { return frames.rows().at(index).content.value<KeyFrame>(); }

    SystemClock clock;
    const TemporaryFolder folder;
    const VantleBundleResult bundle = build();
    UnsavedChanges unsaved{clock, folder.path("unsaved")};
    const TaskBundleDetailViewModel::IsWrittenHere isWrittenHere = [](const QString&) { return true; };
    const NoteTexts::Transcribe withoutText = [](const QString&) -> Async<std::optional<SpokenText>> { co_return {}; };
    TaskBundleDetailViewModel viewModel{clock,
                                        unsaved,
                                        {.id = bundle.bundleID, .title = u"Expenses"_s},
                                        bundle.zipPath,
                                        isWrittenHere,
                                        folder.makeFolder(u"temporary"),
                                        [](const VantleBundleDraft&, const auto&) -> Async<> { co_return; },
                                        withoutText};
    TaskBundleChanges& changes = *viewModel.changes();
    KeyFrames frames;
};

}  // namespace

TEST_F(BundleMediaTest, ScreenshotsAreLeftOutAndTakenBack) {
    const QString first = frame(0).id;
    const QString second = frame(1).id;
    frames.markScreenshotRemoved(first);
    frames.markScreenshotRemoved(second);
    EXPECT_TRUE(frame(0).isRemoved);
    frames.restoreScreenshot(first);
    EXPECT_FALSE(frame(0).isRemoved);
    EXPECT_THAT(changes.draft()->deletedScreenshotAssetIDs(), ElementsAre(second));
    EXPECT_EQ(frames.property("lastRemovedScreenshotID"), second);

    changes.discardChanges();
    EXPECT_FALSE(frame(1).isRemoved);
    EXPECT_EQ(frames.property("lastRemovedScreenshotID"), QString());
}

TEST_F(BundleMediaTest, WhoeverLeavesOneOutSeesItsNeighbours) {
    const std::size_t all = KeyFrames::allKeyFrames(*viewModel.inspection()).size();
    ASSERT_LT(frames.rows().size(), all);
    const QString removed = frame(2).id;
    const auto isInSameWindow = [&](const RowList::Row& row) {
        return row.content.value<KeyFrame>().window == u"Flights"_s;
    };
    ASSERT_EQ(frame(2).window, u"Flights"_s);
    frames.markScreenshotRemoved(removed);
    EXPECT_EQ(frames.rows().size(), all);
    const auto others = std::ranges::count_if(frames.rows(), isInSameWindow) - 1;
    EXPECT_TRUE(frames.othersInWindow().startsWith(QString::number(others) + u" more "_s));

    for (const RowList::Row& row : std::vector(frames.rows())) {
        if (isInSameWindow(row)) frames.markScreenshotRemoved(row.content.value<KeyFrame>().id);
    }
    EXPECT_EQ(frames.othersInWindow(), QString());
}

TEST_F(BundleMediaTest, TheViewerGoesFromPictureToPicture) {
    const QString added = folder.path("added.png");
    QImage(30, 20, QImage::Format_RGB32).save(added);
    changes.importSupplements({added}, VantleBundleSupplementKind::screenshot);
    waitUntil([this] { return changes.draft()->isDirty(); });
    ScreenshotPreviews viewer;
    QString failure;
    QObject::connect(&viewer, &ScreenshotPreviews::failed, [&](const QString& message) { failure = message; });
    const auto rest = [&] { waitUntil([&] { return !viewer.isNavigating(); }); };

    viewer.openKeyFrame(&viewModel, frame(0).id);
    viewer.closePreview();
    viewer.openKeyFrame(&viewModel, frame(0).id);
    EXPECT_FALSE(viewer.isOpen());
    rest();
    const auto count = int(ScreenshotPreviews::makePreviewCandidates(viewModel).size());
    EXPECT_GT(count, int(frames.rows().size())) << "the strip shows a choice of them";
    EXPECT_EQ(viewer.position(), u"1 of %1"_s.arg(count));
    EXPECT_TRUE(QFile::exists(viewer.image().path));
    EXPECT_FALSE(viewer.canShowPrevious());

    viewer.navigatePreview(1);
    viewer.navigatePreview(1);
    rest();
    EXPECT_EQ(viewer.position(), u"2 of %1"_s.arg(count));

    viewer.openSupplement(&viewModel, changes.draft()->supplements().front().id);
    rest();
    const QString copy = viewer.image().path;
    EXPECT_EQ(Paths::fileName(copy), u"added.png");
    EXPECT_EQ(viewer.title(), u"Added Screenshot Preview"_s);
    EXPECT_FALSE(viewer.canShowNext());

    viewer.navigatePreview(-1);
    rest();
    QFile::remove(copy);
    viewer.navigatePreview(1);
    rest();
    EXPECT_EQ(viewer.position(), u"%1 of %2"_s.arg(count - 1).arg(count));
    EXPECT_TRUE(failure.startsWith(u"The adjacent screenshot could not be opened."));
}

TEST_F(BundleMediaTest, ASpokenNoteIsAddedToTheDraft) {
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setProperty("viewModel", QVariant::fromValue(&viewModel));
    Supplements supplements;
    supplements.setViewModel(&viewModel);

    recorder.startRecording();
    waitUntil([&] { return recorder.elapsed() == u"0:01"; });
    recorder.stopRecording();
    waitUntil([&] { return !recorder.isRecording(); });
    ASSERT_EQ(supplements.rows().size(), 1);
    const QVariantMap row = supplements.rows().front().content.toMap();
    EXPECT_EQ(row[u"name"_s], u"Expenses supplementary recording.m4a"_s);
    EXPECT_EQ(row[u"importedAs"_s], QString());
    const PcmBuffer sound = playedSound(row[u"source"_s].value<MediaSource>().path);
    EXPECT_EQ(sound.sampleRate, 44'100);
    EXPECT_EQ(sound.channelCount, 1);
    EXPECT_GE(sound.duration(), 500ms);  // shown as a whole second
    EXPECT_NEAR(changes.draft()->supplements()[0].durationMs.value_or(0), sound.duration() / 1ms, 100);
    EXPECT_GT(std::ranges::max(sound.samples), 0.4);

    recorder.startRecording();
    waitUntil([&] { return recorder.isRecording(); });
    recorder.cancelRecording();
    EXPECT_FALSE(recorder.isRecording());
    supplements.removeSupplement(row[u"id"_s].toString());
    EXPECT_TRUE(supplements.rows().empty());

    supplements.importAudio({folder.write("Call with Ann.wav", wavFile(1000))});
    waitUntil([&] { return !supplements.rows().empty(); });
    EXPECT_EQ(supplements.rows().front().content.toMap()[u"importedAs"_s], u"Call with Ann.wav"_s);
}

TEST_F(BundleMediaTest, ANoteTellsWhenOtherProgramsHaveSpokenMeanwhile) {
    bool doTheySpeak = false;
    TaskBundleSupplementAudioRecorder recorder(
        [&](const std::stop_token&) { return std::make_unique<Tone>(doTheySpeak); });
    recorder.setViewModel(&viewModel);
    Supplements supplements;
    supplements.setViewModel(&viewModel);
    for (const bool speak : {false, true}) {
        doTheySpeak = speak;
        recorder.startRecording();
        waitUntil([&] { return recorder.elapsed() == u"0:02"; });
        recorder.stopRecording();
        waitUntil([&] { return !recorder.isRecording(); });
        EXPECT_EQ(changes.draft()->supplements().back().mayBeFromLoudspeakers, speak);
        EXPECT_EQ(supplements.rows().back().content.toMap()[u"mayBeFromLoudspeakers"_s], speak);
    }
}

TEST_F(BundleMediaTest, ANoteThatIsTooShortToSayAnythingIsNotAdded) {
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    const auto isRefused = [&] { return !recorder.property("errorMessage").toString().isEmpty(); };
    std::size_t others = 0;
    // A busy computer may make some of them longer.
    for (int attempts = 0; attempts < 20 && !isRefused(); ++attempts) {
        others = changes.draft()->supplements().size();
        recorder.startRecording();
        waitUntil([&] { return recorder.isRecording(); });
        recorder.stopRecording();
        waitUntil([&] { return !recorder.isRecording(); });
    }
    EXPECT_TRUE(isRefused());
    EXPECT_EQ(changes.draft()->supplements().size(), others);
}

TEST_F(BundleMediaTest, ANoteWhoseFileIsGoneWasNotTooShort) {
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    recorder.startRecording();
    waitUntil([&] { return recorder.elapsed() == u"0:01"; });
    QDir(folder.path("unsaved")).removeRecursively();
    recorder.stopRecording();
    waitUntil([&] { return !recorder.isRecording(); });
    EXPECT_EQ(recorder.property("errorMessage"), u"The recording could not be added to the draft. Try again."_s);
    EXPECT_TRUE(changes.draft()->supplements().empty());
}

TEST_F(BundleMediaTest, ChangesComeBackAfterACrash) {
    changes.correctWords(u"earlier note"_s, u"Leave out trains"_s);
    EXPECT_TRUE(changes.hasMuchToLose()) << "the user is asked before they are discarded";
    const QString picture = folder.path("added.png");
    QImage(30, 20, QImage::Format_RGB32).save(picture);
    changes.importSupplements({picture}, VantleBundleSupplementKind::screenshot);
    waitUntil([&] { return changes.checkMessage().isEmpty(); });
    QFile::remove(picture);
    frames.markScreenshotRemoved(frame(0).id);
    changes.updateWorkflow(u"Steps"_s);
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    recorder.startRecording();
    waitUntil([&] { return recorder.elapsed() == u"0:02"; });

    UnsavedChanges afterwards{clock, folder.path("unsaved")};
    TaskBundleDetailViewModel page(clock, afterwards, viewModel.task(), bundle.zipPath, isWrittenHere,
                                   folder.path("temporary"), {}, withoutText);
    waitUntil([&] { return page.loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    TaskBundleChanges& back = *page.changes();
    EXPECT_FALSE(back.isEditing()) << "they are only offered";
    EXPECT_NE(back.obstacles().change, QString()) << "nothing takes their place";
    back.takeUpEarlierChanges();
    waitUntil([&] { return back.checkMessage().isEmpty(); });
    EXPECT_EQ(back.mediaErrorMessage(), QString());
    EXPECT_EQ(back.workflowText(), u"Steps");
    EXPECT_EQ(back.draft()->wordsIn(u"earlier note"_s)->words, u"Leave out trains");
    EXPECT_THAT(back.draft()->deletedScreenshotAssetIDs(), ElementsAre(frame(0).id));
    const auto& files = back.draft()->supplements();
    ASSERT_EQ(files.size(), 2);
    EXPECT_EQ(files[0].originalFileName, u"added.png");
    EXPECT_GT(playedSound(files[1].sourcePath).duration(), 500ms);
    EXPECT_TRUE(back.hasMuchToLose());
}

TEST_F(BundleMediaTest, ANoteThatWasCutOffIsDoubtfulOnlyWhenOtherProgramsHaveSpoken) {
    for (const bool speak : {false, true}) {
        TaskBundleSupplementAudioRecorder recorder(
            [&](const std::stop_token&) { return std::make_unique<Tone>(speak); });
        recorder.setViewModel(&viewModel);
        recorder.startRecording();
        waitUntil([&] { return recorder.elapsed() == u"0:02"; });
        const QString place = unsaved.folder(viewModel.taskID());
        UnsavedWork onDisk;
        waitUntil([&] {
            ignoringErrors(
                [&] { onDisk = fromJson<UnsavedWork>(InputFile(place + u"/changes.json"_s).readAll(100'000)); });
            return onDisk.files.size() == 1 && onDisk.files[0].mayBeFromLoudspeakers == speak;
        });
        const ImportedFiles found = ImportedFiles::found(onDisk.files, place, {});
        ASSERT_EQ(found.usable.size(), 1) << found.complaint().toStdString();
        EXPECT_EQ(found.usable[0].mayBeFromLoudspeakers, speak);
        recorder.cancelRecording();
    }
}

TEST_F(BundleMediaTest, ANoteEndsWhenTheDiskIsFullAndKeepsWhatItHas) {
    const auto limitFiles = [](rlim_t bytes) {
        const rlimit limit{.rlim_cur = bytes, .rlim_max = RLIM_INFINITY};
        ::setrlimit(RLIMIT_FSIZE, &limit);
    };
    const auto recordedBytes = [this] {
        QDirIterator files(folder.path("unsaved"), {u"*.m4a"_s}, QDir::Files, QDirIterator::Subdirectories);
        return files.hasNext() ? files.nextFileInfo().size() : 0;
    };
    const auto isSealed = [](const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) && !file.readAll().contains("moof");
    };
    const auto expectSaved = [&](const TaskBundleChanges& page, const QString& name) {
        const auto saved = stageSupplements(page.draft()->supplements(), folder.path(name), 0, {});
        EXPECT_GT(saved.front().durationMs, 500);
        EXPECT_TRUE(isSealed(saved.front().asset.sourcePath));
    };
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    QObject::connect(&recorder, &TaskBundleSupplementAudioRecorder::changed, [&] {
        if (recorder.isFinishing()) limitFiles(0);  // no room to put the sound in order
    });
    withFilesLimitedTo(RLIM_INFINITY, [&] {
        recorder.startRecording();
        waitUntil([&] { return recordedBytes() > 2000; });
        limitFiles(rlim_t(recordedBytes()) + 150);  // the next piece breaks off in its head
        waitUntil([&] { return !recorder.isRecording() && !recorder.property("errorMessage").toString().isEmpty(); });
        const QString message = recorder.property("errorMessage").toString();
        EXPECT_TRUE(message.contains(u"What was recorded until then is in the draft."_s)) << message.toStdString();
        EXPECT_TRUE(message.contains(u"the disk takes no file of this size."_s)) << message.toStdString();
        ASSERT_EQ(changes.draft()->supplements().size(), 1);
        EXPECT_TRUE(changes.draft()->supplements().front().isUnfinished);
        EXPECT_GT(playedSound(changes.draft()->supplements().front().sourcePath).duration(), 500ms);

        limitFiles(RLIM_INFINITY);
        expectSaved(changes, u"saved"_s);

        // The program is started again, and there is still no room.
        std::vector<std::chrono::nanoseconds> heard;
        const auto transcribe = [&](const QString& path) -> Async<std::optional<SpokenText>> {
            EXPECT_TRUE(isSealed(path));
            heard.push_back(playedSound(path).duration());
            co_return SpokenText{u"Leave out the trains."_s};
        };
        UnsavedChanges afterwards{clock, folder.path("unsaved")};
        TaskBundleDetailViewModel page(clock, afterwards, viewModel.task(), bundle.zipPath, isWrittenHere,
                                       folder.path("temporary"), {}, transcribe);
        waitUntil([&] { return page.loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
        TaskBundleChanges& back = *page.changes();
        limitFiles(0);
        back.takeUpEarlierChanges();
        waitUntil([&] { return back.checkMessage().isEmpty(); });
        EXPECT_EQ(back.mediaErrorMessage(), QString());
        ASSERT_EQ(back.draft()->supplements().size(), 1);
        EXPECT_TRUE(heard.empty());

        limitFiles(RLIM_INFINITY);
        expectSaved(back, u"saved later"_s);
        waitUntil([&] {
            back.updateWorkflow(back.workflowText() + u'.');  // each change is another try
            return !heard.empty();
        });
        EXPECT_GT(heard.front(), 500ms);
    });
}

TEST_F(BundleMediaTest, FilesThatTheDiskWithholdsStayInTheDraft) {
    folder.write(u"a/shot.png", "not a picture");
    folder.write(u"b/note.m4a", "no sound");
    const std::vector<UnsavedFile> files{
        {.path = u"a/shot.png"_s, .kind = VantleBundleSupplementKind::screenshot},
        {.path = u"b/note.m4a"_s, .kind = VantleBundleSupplementKind::audio, .isUnfinished = true},
    };
    ImportedFiles found;
    withFailingCall(SYS_openat, EIO, [&] { found = ImportedFiles::found(files, folder.path(), {}); });
    EXPECT_EQ(found.usable.size(), 2);
    EXPECT_EQ(found.complaint(), QString());
    EXPECT_TRUE(found.usable.back().isUnfinished) << "it is still to be sealed";

    found = ImportedFiles::found(files, folder.path(), {});
    EXPECT_TRUE(found.usable.empty()) << "they can be read, and are damaged";
    EXPECT_NE(found.complaint(), QString());
}

TEST_F(BundleMediaTest, ANoteOfWhichNothingCouldBeWrittenTellsWhy) {
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    const auto message = [&] { return recorder.property("errorMessage").toString(); };
    for (const bool doesUserStop : {false, true}) {
        withFilesLimitedTo(0, [&] {
            recorder.startRecording();
            if (doesUserStop) {
                waitUntil([&] { return recorder.elapsed() == u"0:01" || !message().isEmpty(); });
                recorder.stopRecording();
            }
            waitUntil([&] { return !message().isEmpty(); });
        });
        EXPECT_TRUE(message().contains(u"nothing was recorded"_s)) << message().toStdString();
        EXPECT_TRUE(message().contains(u"the disk takes no file of this size."_s)) << message().toStdString();
        EXPECT_FALSE(recorder.isRecording());
        EXPECT_TRUE(changes.draft()->supplements().empty());
    }
}

TEST_F(BundleMediaTest, ANoteGoesIntoTheDraftWhateverEndsIt) {
    TaskBundleSupplementAudioRecorder recorder([](const std::stop_token&) { return std::make_unique<Tone>(); });
    recorder.setViewModel(&viewModel);
    const auto speak = [&] {
        recorder.startRecording();
        waitUntil([&] { return recorder.elapsed() == u"0:01"; });
        EXPECT_TRUE(changes.isEditing());
    };
    const std::function<void()> ends[] = {
        [&] { viewModel.setProperty("isMediaActive", false); },
        [&] { changes.putAside([] {}); },
        [&] { changes.save(); },
    };
    std::size_t count = 0;
    for (const auto& end : ends) {
        speak();
        end();
        waitUntil([&] { return !recorder.isRecording(); });
        EXPECT_EQ(changes.draft()->supplements().size(), ++count);
    }
}

TEST_F(BundleMediaTest, ANoteThatCannotBeginTellsWhetherMicrophoneOrDiskIsAtFault) {
    const std::pair<OpenMicrophone, QString> cases[] = {
        {[](const std::stop_token&) { return nullptr; }, u"Confirm that the microphone is available"_s},
        {[&](const std::stop_token&) {
             QDir(folder.path("unsaved")).removeRecursively();
             return std::make_unique<Tone>();
         },
         u"“Expenses” could not be saved"_s}};
    for (const auto& [openMicrophone, reason] : cases) {
        TaskBundleSupplementAudioRecorder recorder(openMicrophone);
        recorder.setViewModel(&viewModel);
        const auto message = [&] { return recorder.property("errorMessage").toString(); };
        recorder.startRecording();
        waitUntil([&] { return !message().isEmpty(); });
        EXPECT_TRUE(message().contains(reason)) << message().toStdString();
        EXPECT_FALSE(recorder.isRecording());
        EXPECT_FALSE(changes.isEditing());
    }
}
