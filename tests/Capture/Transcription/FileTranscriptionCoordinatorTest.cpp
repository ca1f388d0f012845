#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Capture/Transcription/FileTranscriptionCoordinator.h"
#include "Support/FullDisk.h"
#include "Support/Printing.h"
#include "Support/TemporaryFolder.h"

#include <future>
#include <gmock/gmock.h>
#include <set>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using Kind = FileTranscriptionError::Kind;
using Status = FileTranscriptionCheckpointStatus;

namespace {

/// A recording whose samples tell the engine which window they belong to.
class NumberedSound final : public FileTranscriptionAudioReading {
  public:
    explicit NumberedSound(qint64 durationMs) : durationMs_(durationMs) {}
    qint64 durationMs() const override { return durationMs_; }
    std::vector<float> samples(const FileTranscriptionChunk& chunk, const StopCheck&) const override {
        return {static_cast<float>(chunk.index)};
    }

  private:
    qint64 durationMs_;
};

class FileTranscriptionCoordinatorTest : public testing::Test {
  protected:
    /// Says "0", "1" … in the middle of the windows, unless the test has something else to happen there.
    std::vector<FileTranscriptionToken> hear(std::span<const float> samples, std::chrono::nanoseconds timeLimit) {
        const int window = static_cast<int>(samples[0]);
        heard.emplace_back(window, timeLimit);
        if (const auto act = acts.find(window); act != acts.end()) act->second();
        return {{.startMs = 10'000, .endMs = 11'000, .utf8 = QByteArray::number(window)}};
    }

    FileTranscriptionOutcome run(qint64 durationMs = 150'000) {
        return coordinator.run(
            {task}, NumberedSound(durationMs),
            [this](std::span<const float> samples, std::chrono::nanoseconds timeLimit, std::stop_token) {
                return hear(samples, timeLimit);
            },
            [this](const FileTranscriptionProgress& progress) { reports.push_back(progress); }, stop.get_token());
    }
    std::optional<Kind> failure(qint64 durationMs = 150'000) {
        try {
            run(durationMs);
        } catch (const FileTranscriptionError& error) {
            return error.kind();
        }
        return std::nullopt;
    }
    void cancelIn(int window) {
        acts[window] = [this] { stop.request_stop(); };
        EXPECT_THROW(run(), CancelledError);
        acts.clear();
        heard.clear();
        reports.clear();
        stop = {};
    }

    FileTranscriptionCheckpoint checkpoint() const { return *FileTranscriptionCheckpoint::load(path); }
    static std::vector<QString> texts(const FileTranscriptionOutcome& outcome) {
        std::vector<QString> texts;
        std::ranges::transform(outcome.segments, std::back_inserter(texts), &TranscriptSegment::text);
        return texts;
    }

    const TemporaryFolder folder;
    const QString path = folder.path("checkpoint.json");
    FileTranscriptionCoordinator::Task task{
        .request = {.sessionID = QUuid::createUuid(),
                    .audioPath = folder.write("audio.m4a", "sound"),
                    .checkpointPath = path,
                    .audioStartOffsetMs = 500},
        .modelSHA256 = QStringLiteral("model"),
    };
    FileTranscriptionCoordinator coordinator;
    std::stop_source stop;
    std::map<int, std::function<void()>> acts;
    std::vector<std::pair<int, std::chrono::nanoseconds>> heard;
    std::vector<FileTranscriptionProgress> reports;
};

}  // namespace

TEST_F(FileTranscriptionCoordinatorTest, GoesOnAfterACancelledRun) {
    cancelIn(2);
    EXPECT_EQ(checkpoint().status, Status::cancelled);
    EXPECT_EQ(checkpoint().completed.size(), 2) << "what comes after the stop is dropped";

    const auto outcome = run();
    EXPECT_THAT(texts(outcome), ElementsAre(u"0", u"1", u"2"));
    EXPECT_THAT(outcome.gaps, IsEmpty());
    EXPECT_EQ(outcome.segments[1].startMs, 500 + 58'000 + 10'000);
    EXPECT_THAT(heard, ElementsAre(std::pair(2, 180s)));
    EXPECT_THAT(reports, ElementsAre(FileTranscriptionProgress{2, 3, 3, 0}, FileTranscriptionProgress{3, 3, {}, 0}));
    EXPECT_EQ(checkpoint().status, Status::completed);

    heard.clear();
    EXPECT_EQ(run(), outcome);
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(FileTranscriptionCoordinatorTest, TriesAWindowTwiceAndThenLeavesAGap) {
    int attempts = 0;
    acts[0] = [&] {
        if (++attempts == 1) throw Error(QStringLiteral("crashed"));
    };
    acts[1] = [&] { throw Error(QStringLiteral("attempt %1").arg(heard.size())); };
    acts[2] = [&] {
        EXPECT_EQ(checkpoint().completed.size(), 1) << "it is kept if the program is killed now";
        EXPECT_EQ(checkpoint().gaps.size(), 1);
    };
    const auto outcome = run();
    EXPECT_THAT(heard, ElementsAre(std::pair(0, 180s), std::pair(0, 300s), std::pair(1, 180s), std::pair(1, 300s),
                                   std::pair(2, 180s)));
    EXPECT_THAT(texts(outcome), ElementsAre(u"0", u"2"));
    EXPECT_THAT(outcome.gaps, ElementsAre(FileTranscriptionGap{60'500, 120'500, QStringLiteral("attempt 4")}));
    EXPECT_EQ(checkpoint().status, Status::partial);
    EXPECT_EQ(checkpoint().gaps, outcome.gaps);

    acts.clear();
    EXPECT_THAT(run().gaps, IsEmpty()) << "the next run tries again";
}

TEST_F(FileTranscriptionCoordinatorTest, StopsAtTheLimit) {
    const auto outcome = run(2'400'000);
    EXPECT_EQ(heard.size(), 30);
    EXPECT_THAT(outcome.gaps,
                ElementsAre(FileTranscriptionGap{
                    1'800'500, 2'400'500,
                    QStringLiteral("Audio beyond the 30-minute capture limit is retained but was not transcribed.")}));
    EXPECT_EQ(reports.back(), (FileTranscriptionProgress{30, 30, {}, 1}));
}

TEST_F(FileTranscriptionCoordinatorTest, LeavesTheCheckpointOfAnotherTaskAlone) {
    EXPECT_EQ(failure(0), Kind::invalidInput);
    EXPECT_FALSE(QFile::exists(path));

    cancelIn(1);
    const auto before = folder.snapshot();
    task.modelSHA256 = QStringLiteral("other");
    EXPECT_EQ(failure(), Kind::checkpointMismatch);
    EXPECT_EQ(folder.snapshot(), before);
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(FileTranscriptionCoordinatorTest, BeginsAnewAfterAnUpdateOfTheApplication) {
    task.configuration.pipelineRevision = QStringLiteral("file-speech-v4");
    cancelIn(1);
    task.configuration = {};
    EXPECT_THAT(texts(run()), ElementsAre(u"0", u"1", u"2"));
    EXPECT_EQ(heard.size(), 3);
}

TEST_F(FileTranscriptionCoordinatorTest, BeginsAnewAndKeepsADamagedCheckpoint) {
    cancelIn(1);
    const QByteArray good = folder.read("checkpoint.json");
    std::set<QByteArray> kept;
    for (const QByteArray& damaged :
         {good.chopped(10), QByteArray(good).replace("\"schemaVersion\":1", "\"schemaVersion\":7")}) {
        folder.write("checkpoint.json", damaged);
        EXPECT_THAT(texts(run()), ElementsAre(u"0", u"1", u"2"));
        kept.insert(damaged);
    }
    std::set<QByteArray> found;
    for (const QString& name : QDir(folder.path()).entryList({QStringLiteral("checkpoint.json.damaged-*")})) {
        found.insert(folder.read(name));
    }
    EXPECT_EQ(found, kept);
}

TEST_F(FileTranscriptionCoordinatorTest, APauseStaysOneOnAFullDisk) {
    withFilesLimitedTo(RLIM_INFINITY, [this] {
        acts[1] = [this] {
            const rlimit none{.rlim_cur = 0, .rlim_max = RLIM_INFINITY};
            ::setrlimit(RLIMIT_FSIZE, &none);
            stop.request_stop();
        };
        EXPECT_THROW(run(), CancelledError);
    });
    EXPECT_EQ(checkpoint().completed.size(), 1);
}

TEST_F(FileTranscriptionCoordinatorTest, NoticesThatTheRecordingWasReplaced) {
    acts[1] = [this] { folder.write("audio.m4a", "other"); };
    EXPECT_EQ(failure(), Kind::checkpointMismatch);
    EXPECT_EQ(checkpoint().status, Status::partial);

    folder.write("audio.m4a");
    EXPECT_EQ(failure(), Kind::invalidInput);
}

TEST_F(FileTranscriptionCoordinatorTest, RunsOnceAtATime) {
    std::promise<void> isRunning;
    std::promise<void> mayGoOn;
    acts[0] = [&] {
        if (heard.size() > 1) return;
        isRunning.set_value();
        mayGoOn.get_future().wait();
    };
    auto first = std::async(std::launch::async, [this] { return run(); });
    isRunning.get_future().wait();
    EXPECT_EQ(failure(), Kind::alreadyRunning);

    // A run that was told to stop is only clearing up.
    stop.request_stop();
    stop = {};
    auto second = std::async(std::launch::async, [this] { return texts(run()); });
    EXPECT_EQ(second.wait_for(50ms), std::future_status::timeout);
    mayGoOn.set_value();
    EXPECT_THROW(first.get(), CancelledError);
    EXPECT_THAT(second.get(), ElementsAre(u"0", u"1", u"2"));
}
