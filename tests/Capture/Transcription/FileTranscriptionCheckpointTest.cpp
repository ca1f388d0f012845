#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Core/Json/JsonText.h"
#include "Core/Uuid.h"
#include "Support/Printing.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Kind = FileTranscriptionError::Kind;

namespace {

template <std::invocable Work>
std::optional<Kind> failureOf(Work work) {
    try {
        work();
    } catch (const FileTranscriptionError& error) {
        return error.kind();
    }
    return std::nullopt;
}

class FileTranscriptionCheckpointTest : public testing::Test {
  protected:
    FileTranscriptionCheckpointTest() {
        checkpoint.status = FileTranscriptionCheckpointStatus::cancelled;
        checkpoint.complete(plan[1],
                            {{.startMs = 9100, .endMs = 9200, .utf8 = "打开", .confidence = 0.5}, {.utf8 = " a"}});
        checkpoint.gaps = {{1000 + 120'000, 1000 + 150'000, QStringLiteral("too slow")}};
    }

    const TemporaryFolder folder;
    const QString path = folder.path("checkpoint.json");
    const FileTranscriptionRequest request{
        .sessionID = *uuidFromText(QStringLiteral("00000000-0000-0000-0000-000000000001")),
        .audioPath = folder.write("audio.m4a", "sound"),
        .checkpointPath = path,
        .localeIdentifier = QStringLiteral("zh-Hans_CN"),
        .audioStartOffsetMs = 1000,
    };
    const FileTranscriptionCheckpoint begun =
        FileTranscriptionCheckpoint::begin(request, QStringLiteral("model"), {}, 150'000);
    const std::vector<FileTranscriptionChunk> plan = FileTranscriptionChunk::plan(150'000, {});
    FileTranscriptionCheckpoint checkpoint = begun;
};

}  // namespace

TEST_F(FileTranscriptionCheckpointTest, ComesBackAsItWasSavedForItsOwnerAlone) {
    EXPECT_EQ(FileTranscriptionCheckpoint::load(path), std::nullopt);
    checkpoint.save(path);
    EXPECT_EQ(FileTranscriptionCheckpoint::load(path), checkpoint);
    EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    EXPECT_TRUE(folder.read("checkpoint.json").contains(R"("utf8":[230,137,147,229,188,128]})")) << "bytes, not a text";

    // The form that files had from the beginning.
    folder.write(
        "checkpoint.json",
        R"({"schemaVersion":1,"sessionID":"00000000-0000-0000-0000-000000000001","input":{"byteCount":5,)"
        R"("sha256":"ab"},"modelSHA256":"m","localeIdentifier":"en","audioStartOffsetMs":0,"configuration":)"
        R"({"pipelineRevision":"p","coreDurationMs":60000,"contextDurationMs":2000,"maximumDurationMs":1800000,)"
        R"("firstTimeoutNanoseconds":180000000000,"retryTimeoutNanoseconds":300000000000},"durationMs":30,)"
        R"("status":"running","completed":[{"chunk":{"index":0,"coreStartMs":0,"coreEndMs":30,)"
        R"("windowStartMs":0,"windowEndMs":30},"tokens":[{"startMs":1,"endMs":2,"utf8":[65],)"
        R"("segmentIndex":0}]}],"gaps":[]})");
    const auto stored = FileTranscriptionCheckpoint::load(path);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->completed[0].tokens[0], (FileTranscriptionToken{.startMs = 1, .endMs = 2, .utf8 = "A"}));
}

TEST_F(FileTranscriptionCheckpointTest, IsNeverReadFromOrWrittenToSomethingElse) {
    checkpoint.save(path);
    const QByteArray content = folder.read("checkpoint.json");
    const auto loading = [](const QString& path) {
        return failureOf([&] { FileTranscriptionCheckpoint::load(path); });
    };
    const QByteArray blanks(16 * 1024 * 1024 - content.size(), ' ');
    EXPECT_EQ(loading(folder.write("largest", content + blanks)), std::nullopt);
    EXPECT_EQ(loading(folder.write("too large", content + blanks + ' ')), Kind::invalidCheckpoint);
    EXPECT_EQ(loading(folder.makeFolder("folder")), Kind::invalidCheckpoint);
    EXPECT_EQ(
        loading(folder.write("future", QByteArray(content).replace(R"("schemaVersion":1)", R"("schemaVersion":2)"))),
        Kind::invalidCheckpoint);
    EXPECT_THROW(loading(folder.write("damaged", content.chopped(1))), JsonError);
    EXPECT_THROW(loading(folder.write("wrong byte", QByteArray(content).replace("[230,", "[256,"))), JsonError);

    const QString link = folder.makeLink("link", path);
    EXPECT_EQ(loading(link), Kind::invalidCheckpoint);
    EXPECT_EQ(failureOf([&] { begun.save(link); }), Kind::invalidCheckpoint);
    EXPECT_EQ(folder.read("checkpoint.json"), content);
}

TEST_F(FileTranscriptionCheckpointTest, ContinuesOnlyTheSameTask) {
    EXPECT_NO_THROW(begun.validate(begun));
    EXPECT_NO_THROW(checkpoint.validate(begun));

    using Checkpoint = FileTranscriptionCheckpoint;
    const std::map<const char*, std::function<void(Checkpoint&)>> changes{
        {"session", [](Checkpoint& it) { it.sessionID = QUuid::createUuid(); }},
        {"recording", [](Checkpoint& it) { it.input.sha256[0] = u'x'; }},
        {"model", [](Checkpoint& it) { it.modelSHA256 = QStringLiteral("other"); }},
        {"language", [](Checkpoint& it) { it.localeIdentifier = QStringLiteral("zh_CN"); }},
        {"offset", [](Checkpoint& it) { it.audioStartOffsetMs = 0; }},
        {"length", [](Checkpoint& it) { it.durationMs = 150'001; }},
        {"time limit", [](Checkpoint& it) { it.configuration.retryTimeoutNanoseconds = 1; }},
        {"a window twice", [](Checkpoint& it) { it.completed.push_back(it.completed[0]); }},
        {"another window", [](Checkpoint& it) { it.completed[0].chunk.windowEndMs -= 1; }},
        {"word past the end", [](Checkpoint& it) { it.completed[0].tokens[0].endMs = 64'001; }},
        {"word that ends first", [](Checkpoint& it) { it.completed[0].tokens[0].startMs = 9201; }},
        {"phrase", [](Checkpoint& it) { it.completed[0].tokens[0].segmentIndex = -1; }},
        {"half a character", [](Checkpoint& it) { it.completed[0].tokens[0].utf8.chop(1); }},
    };
    for (const auto& [name, change] : changes) {
        Checkpoint changed = checkpoint;
        change(changed);
        EXPECT_EQ(failureOf([&] { changed.validate(begun); }), Kind::checkpointMismatch) << name;
    }
}

TEST_F(FileTranscriptionCheckpointTest, TakesWhateverAnEngineSays) {
    checkpoint.complete(plan[0], {{.startMs = -5, .endMs = -7, .utf8 = "a\xE6\x89", .segmentIndex = -1},
                                  {.startMs = 70'000, .endMs = 80'000, .confidence = std::nan("")}});
    EXPECT_NO_THROW(checkpoint.validate(begun));
    EXPECT_EQ(checkpoint.completed[1].tokens,
              (std::vector<FileTranscriptionToken>{{.utf8 = "a\uFFFD"}, {.startMs = 62'000, .endMs = 62'000}}));
    EXPECT_NO_THROW(checkpoint.save(path));
}

TEST_F(FileTranscriptionCheckpointTest, TellsWhatIsMissing) {
    const auto outcome = checkpoint.outcomeIncludingIncomplete(request, QStringLiteral("engine"));
    ASSERT_EQ(outcome.segments.size(), 1);
    const QString unfinished = QStringLiteral(
        "This recording segment has not finished offline transcription. The original audio is retained.");
    EXPECT_EQ(outcome.gaps, (std::vector<FileTranscriptionGap>{{1000, 61'000, unfinished},
                                                               {121'000, 151'000, QStringLiteral("too slow")}}));

    checkpoint.configuration.maximumDurationMs = 120'000;
    const auto limited = checkpoint.outcomeIncludingIncomplete(request, QStringLiteral("engine"));
    EXPECT_EQ(
        limited.gaps.back(),
        (FileTranscriptionGap{121'000, 151'000,
                              QStringLiteral("Audio beyond the capture limit is retained but was not transcribed.")}));
}
