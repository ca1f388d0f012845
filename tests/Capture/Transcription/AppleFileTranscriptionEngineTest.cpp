#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/AppleTranscriptionQualityPolicy.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Speech/SystemSpeech.h"
#include "Support/Speaker.h"

#include <csignal>
#include <gtest/gtest.h>

namespace {

const QString program = QStringLiteral(HELPERS "/brivanta-sphinx");

std::vector<TranscriptSegment> transcribe(const QString& sound, const TemporaryFolder& folder) {
    static const QUuid session = QUuid::createUuid();
    const auto engine = AppleFileTranscriptionEngine::available(QStringLiteral("en_GB"), program);
    const FileTranscriptionOutcome outcome =
        runAsync(engine->transcribeFile({.sessionID = session,
                                         .audioPath = sound,
                                         .checkpointPath = folder.path("whisper.json"),
                                         .localeIdentifier = QStringLiteral("en_GB")},
                                        [](const FileTranscriptionProgress&) {}),
                 std::chrono::minutes(2));
    EXPECT_TRUE(outcome.gaps.empty());
    return outcome.segments;
}

}  // namespace

TEST(AppleFileTranscriptionEngine, UnderstandsEnglish) {
    const TemporaryFolder folder;
    const Speaker speaker(QStringLiteral("Open the list of expenses."));
    const std::vector<TranscriptSegment> segments = transcribe(speaker.path(), folder);
    ASSERT_EQ(segments.size(), 1);
    EXPECT_EQ(segments.front().text, QStringLiteral("open the list of expenses"));
    EXPECT_LT(segments.front().startMs, 500);
    EXPECT_FALSE(AppleTranscriptionQualityPolicy::needsFallback(segments)) << *segments.front().confidence;
    EXPECT_FALSE(folder.snapshot().contains(QStringLiteral("whisper.json"))) << "each engine has its own checkpoint";
}

TEST(AppleFileTranscriptionEngine, KnowsWhenItHasMisheard) {
    const TemporaryFolder folder;
    const Speaker speaker(QStringLiteral("At last I save the report under a new name with the year and the month."));
    const std::vector<TranscriptSegment> segments = transcribe(speaker.path(), folder);
    ASSERT_FALSE(segments.empty());
    EXPECT_FALSE(segments.front().text.contains(QStringLiteral("save the report"))) << "this voice is not that clear";
    EXPECT_TRUE(AppleTranscriptionQualityPolicy::needsFallback(segments)) << *segments.front().confidence;
}

TEST(AppleFileTranscriptionEngine, HearsNothingInSilence) {
    const TemporaryFolder folder;
    const QString silence = folder.path("silence.m4a");
    AudioFileWriter file(silence, 16'000, 1);
    file.write(std::vector<float>(10 * 16'000));
    file.finish();
    EXPECT_EQ(transcribe(silence, folder), std::vector<TranscriptSegment>());
}

TEST(AppleFileTranscriptionEngine, GoesOnWithTheSameModelOnly) {
    const TemporaryFolder folder;
    const QString model = folder.path("share/pocketsphinx/model");
    QDir().mkpath(model);
    const QString installed = SystemSpeech::installedModel(QStringLiteral("en_US"))->folder;
    ASSERT_EQ(QProcess::execute(QStringLiteral("cp"), {QStringLiteral("-r"), installed, model}), 0);
    const QByteArray before = qgetenv("XDG_DATA_HOME");
    const auto restore = qScopeGuard([&] { qputenv("XDG_DATA_HOME", before); });
    qputenv("XDG_DATA_HOME", folder.path("share").toUtf8());

    const Speaker speaker(QStringLiteral("Yes."));
    const auto checkpoints = [&] {
        transcribe(speaker.path(), folder);
        return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden).size();
    };
    EXPECT_EQ(checkpoints(), 1);
    EXPECT_EQ(checkpoints(), 1);
    folder.write("share/pocketsphinx/model/en-us/en-us/README", "another");
    EXPECT_EQ(checkpoints(), 2);
}

TEST(AppleFileTranscriptionEngine, EndsItsRecogniserWithTheWork) {
    const TemporaryFolder folder;
    const Speaker speaker(QStringLiteral("Yes."));
    // It says that it is ready, which is all that the preparation asks of it, and never answers.
    const QByteArray started = folder.write("started").toUtf8();
    const QString hanging =
        folder.write("program", "#!/bin/sh\necho $$ >>'" + started + "'\nprintf '\\0\\0\\0\\0'\nexec sleep 1000");
    QFile::setPermissions(hanging, QFile::ReadOwner | QFile::ExeOwner);
    const auto engine = AppleFileTranscriptionEngine::available(QStringLiteral("en_GB"), hanging);
    AsyncScope work;
    Async<FileTranscriptionOutcome> outcome =
        work.run(engine->transcribeFile({.audioPath = speaker.path(), .checkpointPath = folder.path("whisper.json")},
                                        [](const FileTranscriptionProgress&) {}));
    waitUntil([&] { return folder.read("started").count('\n') == 2; });
    const int process = folder.read("started").split('\n')[1].toInt();
    work.endAll();
    waitUntil([&] { return ::kill(process, 0) != 0; });
}

TEST(AppleFileTranscriptionEngine, ItsRecogniserEndsWithTheApplicationInTheMiddleOfItsWork) {
    const std::vector<float> sentence = Speaker().speech().samples;
    std::vector<float> speech;
    while (speech.size() < 16'000 * 900) speech.insert(speech.end(), sentence.begin(), sentence.end());
    const auto send = [](QProcess& recogniser, QByteArrayView bytes) {
        const auto length = static_cast<quint32>(bytes.size());
        recogniser.write(reinterpret_cast<const char*>(&length), sizeof length);
        recogniser.write(bytes.data(), bytes.size());
    };
    QProcess recogniser;
    recogniser.start(program, {SystemSpeech::installedModel(QStringLiteral("en_GB"))->folder});
    send(recogniser, "en");
    send(recogniser, {reinterpret_cast<const char*>(speech.data()), std::ssize(speech) * qsizetype(sizeof(float))});
    recogniser.closeWriteChannel();
    EXPECT_TRUE(recogniser.waitForFinished(60'000)) << "a quarter of an hour takes minutes";
    recogniser.kill();
    recogniser.waitForFinished();
}

TEST(AppleFileTranscriptionEngine, ExistsForEnglishOnly) {
    EXPECT_FALSE(AppleFileTranscriptionEngine::available(QStringLiteral("zh-Hans_CN"), program));
    EXPECT_FALSE(AppleFileTranscriptionEngine::available(QString(), program));
}
