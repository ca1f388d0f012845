#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Capture/Transcription/SessionTranscription.h"
#include "Capture/Transcription/TranscriptEvents.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Uuid.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/CaptureContext.h"
#include "Support/FakeClock.h"
#include "Support/FakeSpeechEngines.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using Status = FileTranscriptionCheckpointStatus;

namespace {

TranscriptSegment speech(qint64 startMs, qint64 endMs, std::optional<double> confidence = {}) {
    return {.id = QUuid::createUuid(),
            .startMs = startMs,
            .endMs = endMs,
            .text = QStringLiteral("Open the list of expenses."),
            .isFinal = true,
            .confidence = confidence};
}

SessionEvent event(qint64 seq, const char* type, qint64 offsetMs, std::optional<qint64> durationMs = {}) {
    return {.id = QUuid::createUuid(),
            .seq = seq,
            .type = QString::fromUtf8(type),
            .offsetMs = offsetMs,
            .durationMs = durationMs};
}

std::vector<QString> types(const CaptureSessionResult& session) {
    std::vector<QString> types;
    std::ranges::transform(session.events, std::back_inserter(types), &SessionEvent::type);
    return types;
}

class SessionTranscriptionTest : public testing::Test {
  protected:
    SessionTranscriptionTest() {
        folder.makeFolder(QStringLiteral("Captures/") + sessionID);
        narrate(1);
        engines.identifier = QStringLiteral("apple.speech-file");
    }

    void narrate(std::size_t seconds) const {
        QFile::remove(*session.audioPath);
        AudioFileWriter file(*session.audioPath, 16'000, 1);
        file.write(std::vector<float>(seconds * 16'000, 0.1F));
        file.finish();
        sealAudioFile(*session.audioPath);
    }
    /// Leaves what an engine has understood in the first windows of the narration, until it was interrupted.
    static void interrupt(const FileTranscriptionCoordinator::Task& task, const std::vector<const char*>& heard) {
        const qint64 durationMs = SealedAudioFileReader(task.request.audioPath).durationMs();
        const auto windows = FileTranscriptionChunk::plan(durationMs, {});
        auto checkpoint = FileTranscriptionCheckpoint::begin(task.request, task.modelSHA256, {}, durationMs);
        checkpoint.status = Status::running;
        for (std::size_t i = 0; i < heard.size(); ++i) {
            const qint64 startMs = windows.at(i).coreStartMs - windows[i].windowStartMs + 100;
            checkpoint.complete(windows[i],
                                {{.startMs = startMs, .endMs = startMs + 200, .utf8 = heard[i], .confidence = 0.5}});
        }
        checkpoint.save(task.request.checkpointPath);
    }

    CaptureSessionResult transcribe() {
        return runAsync(transcription.transcribeSealedBackgroundSession(session, [](const auto&) {}));
    }

    const TemporaryFolder folder;
    const QString sessionID = uuidText(QUuid::createUuid());
    CaptureSessionResult session{
        .descriptor = {.id = *uuidFromText(sessionID), .localeIdentifier = QStringLiteral("en_GB")},
        .workingDirectory = folder.path(QStringLiteral("Captures/") + sessionID),
        .events = {event(1, "session.started", 0), event(2, "audio.recording.started", 700),
                   event(3, "focus.point", 8000), event(9, "focus.region", 1000, 5000),
                   event(4, "transcription.file.pending", 20'000)},
        .audioPath = folder.path(QStringLiteral("Captures/%1/original.m4a").arg(sessionID)),
    };
    const bool hasNarration = [this] {
        session.assets = {{.kind = QStringLiteral("audio.original"), .sourcePath = *session.audioPath}};
        return true;
    }();
    FakeSpeechEngines engines;
    SessionTranscription transcription{folder.path("Captures"), engines};
};

}  // namespace

TEST(TranscriptEvents, LinkSpeechToTheMarkersAroundIt) {
    const FakeClock clock;
    const CaptureSessionContext context = beginningNow({}, clock);
    const auto mark = [&](const char* type, qint64 startMs, std::optional<qint64> durationMs) {
        return context.recorder
            ->record({.type = QString::fromUtf8(type), .occurredAtMs = startMs, .durationMs = durationMs})
            .id;
    };
    const QUuid before = mark("focus.region", 1000, 5000);
    mark("focus.region", 1000, 4999);
    const QUuid after = mark("focus.point", 13'000, {});
    mark("focus.point", 13'001, {});
    mark("interaction.click", 9500, {});

    TranscriptSegment segment = speech(9000, 10'000);
    segment.isFinal = false;
    recordTranscriptEvents({segment, speech(30'000, 29'000)}, *context.recorder);
    const std::vector<SessionEvent> events = context.recorder->snapshot();
    ASSERT_EQ(events.size(), 7);
    EXPECT_EQ(events[5].type, u"speech.segment");
    EXPECT_EQ(events[5].seq, 6);
    EXPECT_EQ(events[5].offsetMs, 9000);
    EXPECT_EQ(events[5].durationMs, 1000);
    EXPECT_EQ(events[5].payload, (JSONValue::Object{{QStringLiteral("segmentID"), uuidText(segment.id)},
                                                    {QStringLiteral("startMs"), 9000},
                                                    {QStringLiteral("endMs"), 10'000},
                                                    {QStringLiteral("text"), segment.text},
                                                    {QStringLiteral("isFinal"), false},
                                                    {QStringLiteral("linkedFocusEventIDs"),
                                                     JSONValue::Array{uuidText(before), uuidText(after)}}}));
    EXPECT_EQ(events[6].durationMs, 0);
}

TEST_F(SessionTranscriptionTest, ReplacesAnEarlierTranscript) {
    const FileTranscriptionOutcome partial{
        .segments = {speech(8000, 9000)},
        .gaps = {{60'000, 120'000, QStringLiteral("too slow")}},
    };
    const CaptureSessionResult first = applyingFileTranscription(partial, session);
    EXPECT_THAT(types(first),
                ElementsAre(u"session.started", u"audio.recording.started", u"focus.point", u"focus.region",
                            u"speech.segment", u"evidence.gap", u"transcription.file.partial"));
    EXPECT_EQ(first.events.back().seq, 12);
    EXPECT_THAT(first.failureReasons, ElementsAre(u"file-transcription: 60000-120000: too slow"));
    EXPECT_EQ(first.events[5].payload,
              (JSONValue::Object{{QStringLiteral("startMs"), 60'000},
                                 {QStringLiteral("endMs"), 120'000},
                                 {QStringLiteral("channel"), QStringLiteral("transcription")},
                                 {QStringLiteral("reason"), QStringLiteral("file-transcription-failed")},
                                 {QStringLiteral("detail"), QStringLiteral("too slow")},
                                 {QStringLiteral("affectedEventRefs"), JSONValue::Array{}}}));
    EXPECT_EQ(first.completeness, SessionCompleteness::partial);
    EXPECT_TRUE(SessionTranscription::hasDeferredTranscription(first));
    EXPECT_EQ(transcription.transcriptionCheckpointStatus(first), Status::partial);
    EXPECT_EQ(applyingFileTranscription(partial, first), first);

    const CaptureSessionResult second = applyingFileTranscription({.segments = {speech(1, 2)}, .gaps = {}}, first);
    EXPECT_THAT(types(second), ElementsAre(u"session.started", u"audio.recording.started", u"focus.point",
                                           u"focus.region", u"speech.segment", u"transcription.file.completed"));
    EXPECT_THAT(second.failureReasons, IsEmpty());
    EXPECT_EQ(second.completeness, SessionCompleteness::complete);
    EXPECT_FALSE(SessionTranscription::hasDeferredTranscription(second));
}

TEST_F(SessionTranscriptionTest, TellsWhatOtherProgramsMayHaveSaid) {
    session.events.push_back(event(10, "audio.loudspeakers.started", 5000));
    session.events.push_back(event(11, "audio.loudspeakers.stopped", 9000));
    session.events.push_back(event(12, "audio.loudspeakers.started", 20'000));
    session.events.push_back(event(13, "audio.loudspeakers.signal", 12'000));
    session.events.back().durationMs = 1000;
    const FileTranscriptionOutcome outcome{
        .segments = {speech(0, 4999), speech(4000, 5001), speech(6000, 7000), speech(9001, 12'500),
                     speech(12'100, 12'900), speech(12'500, 13'001), speech(13'001, 19'999), speech(30'000, 31'000)}};
    const CaptureSessionResult told = applyingFileTranscription(outcome, session);
    std::vector<bool> marks, eventMarks;
    for (const TranscriptSegment& segment : told.transcript) {
        marks.push_back(segment.mayBeFromLoudspeakers.value_or(false));
    }
    for (const SessionEvent& event : told.events) {
        if (event.type == u"speech.segment") {
            eventMarks.push_back(event.payload.contains(QStringLiteral("mayBeFromLoudspeakers")));
        }
    }
    EXPECT_THAT(marks, ElementsAre(false, true, true, false, true, false, false, true));
    EXPECT_EQ(eventMarks, marks);
}

TEST_F(SessionTranscriptionTest, WaitsForABetterEngineWhereThereIsOne) {
    const auto isPutOff = [this] {
        try {
            transcribe();
        } catch (const RuntimeAssetError& error) {
            return error.kind() == RuntimeAssetError::Kind::unavailable;
        }
        return false;
    };
    engines.outcome.segments = {speech(0, 1000, 0.5)};
    EXPECT_TRUE(isPutOff());
    engines.outcome = {.segments = {speech(0, 1000, 0.9)}, .gaps = {{0, 1, QStringLiteral("too slow")}}};
    EXPECT_TRUE(isPutOff());
    engines.failure = QStringLiteral("crashed");
    EXPECT_TRUE(isPutOff());
    EXPECT_EQ(engines.requests, 3);

    engines.meanwhile = []() -> Async<> {
        throw CancelledError();
        co_return;
    };
    EXPECT_THROW(transcribe(), CancelledError);
    EXPECT_EQ(engines.requests, 3) << "it did not fail";
    engines.meanwhile = nullptr;

    engines.identifier = QStringLiteral("whisper.cpp");
    EXPECT_THROW(transcribe(), Error);
    engines.failure.reset();
    EXPECT_EQ(transcribe().failureReasons.size(), 1) << "its gaps are kept";
    EXPECT_EQ(engines.requests, 3);
}

TEST_F(SessionTranscriptionTest, KeepsWhatThereIsWithoutABetterEngine) {
    engines.hasWhisper = false;
    engines.outcome.segments = {speech(0, 1000, 0.5)};
    const CaptureSessionResult uncertain = transcribe();
    EXPECT_EQ(uncertain.transcript, engines.outcome.segments);
    EXPECT_THAT(uncertain.failureReasons, ElementsAre(testing::Truly([](const QString& reason) {
                    return reason.startsWith(u"file-transcription: Large parts of the transcript are uncertain");
                })));
    EXPECT_EQ(uncertain.completeness, SessionCompleteness::partial);
    EXPECT_EQ(transcription.transcriptionCheckpointStatus(uncertain), Status::completed) << "the work goes on";

    engines.identifier.clear();
    const CaptureSessionResult silent = transcribe();
    EXPECT_EQ(silent.events, session.events);
    EXPECT_THAT(silent.failureReasons,
                ElementsAre(u"file-transcription: No speech engine for the language \"en_GB\" can be had. The original "
                            u"recording is retained without a transcript."));
    EXPECT_EQ(transcription.transcriptionCheckpointStatus(silent), std::nullopt) << "the work goes on";

    engines.refusal = BundledSpeechAssetError::sizeMismatch(574, 12);
    EXPECT_THAT(
        transcribe().failureReasons,
        ElementsAre(u"file-transcription: The bundled offline speech model has an unexpected size (expected 574 "
                    u"bytes, found 12). The original recording is retained without a transcript."));
}

TEST_F(SessionTranscriptionTest, RecoversWhatAKilledTranscriptionHasDone) {
    EXPECT_EQ(runAsync(transcription.recoverTranscriptionProgress(session)), session);

    const FileTranscriptionRequest request = transcription.fileTranscriptionRequest(session);
    EXPECT_EQ(request.audioStartOffsetMs, 700);
    interrupt({request, SpeechModel().sha256, {}}, {"Open"});
    EXPECT_EQ(transcription.transcriptionCheckpointStatus(session), Status::running);

    const CaptureSessionResult recovered = runAsync(transcription.recoverTranscriptionProgress(session));
    ASSERT_EQ(recovered.transcript.size(), 1);
    EXPECT_EQ(recovered.transcript[0].text, u"Open");
    EXPECT_EQ(recovered.transcript[0].startMs, 800);
    EXPECT_EQ(recovered.transcript[0].engine, u"whisper.cpp-large-v3-turbo-q5_0");

    narrate(2);
    EXPECT_THROW(runAsync(transcription.recoverTranscriptionProgress(session)), FileTranscriptionError)
        << "it was said in another recording";
}

TEST_F(SessionTranscriptionTest, RecoversFromTheSystemsRecogniserWhatTheBetterEngineHasNotReached) {
    narrate(125);
    const FileTranscriptionRequest request = transcription.fileTranscriptionRequest(session);
    const auto system = SystemSpeech::installedModel(request.localeIdentifier);
    const auto expectTexts = [&](const auto& texts) {
        const CaptureSessionResult recovered = runAsync(transcription.recoverTranscriptionProgress(session));
        std::vector<QString> heard;
        std::ranges::transform(recovered.transcript, std::back_inserter(heard), &TranscriptSegment::text);
        EXPECT_THAT(heard, texts);
        std::vector<QString> reasons = TranscriptionFailures::in(recovered.failureReasons);
        EXPECT_EQ(std::erase(reasons, TranscriptionFailures::uncertainTranscript()), 1);
        EXPECT_EQ(reasons.size(), 1) << "for the last seconds";
    };
    interrupt(AppleFileTranscriptionEngine::task(request, *system, {}), {"Open the invoices", "Of ten more invoices"});
    expectTexts(ElementsAre(u"Open the invoices", u"Of ten more invoices"));
    interrupt({request, SpeechModel().sha256, {}}, {"Open this invoice"});
    expectTexts(ElementsAre(u"Open this invoice", u"Of ten more invoices"));
    interrupt({request, SpeechModel().sha256, {}}, {});
    expectTexts(ElementsAre(u"Open the invoices", u"Of ten more invoices"));
}

TEST_F(SessionTranscriptionTest, TouchesOnlyRecordingsOfItsOwn) {
    const QString otherFolder = folder.makeFolder(QStringLiteral("Elsewhere/") + sessionID);
    const QString otherFile = folder.write("Elsewhere/original.m4a", "sound");
    const QString link = folder.makeLink("Captures/link.m4a", otherFile);
    const std::map<const char*, std::function<void(CaptureSessionResult&)>> changes{
        {"no narration", [](auto& it) { it.audioPath.reset(); }},
        {"another asset", [](auto& it) { it.assets[0].kind = QStringLiteral("audio.other"); }},
        {"another recording's folder", [](auto& it) { it.descriptor.id = QUuid::createUuid(); }},
        {"a folder elsewhere", [&](auto& it) { it.workingDirectory = otherFolder; }},
        {"no folder", [](auto& it) { it.workingDirectory.clear(); }},
        {"a file elsewhere", [&](auto& it) { it.audioPath = it.assets[0].sourcePath = otherFile; }},
        {"a link that leads out", [&](auto& it) { it.audioPath = it.assets[0].sourcePath = link; }},
    };
    for (const auto& [name, change] : changes) {
        CaptureSessionResult changed = session;
        change(changed);
        EXPECT_THROW(transcription.fileTranscriptionRequest(changed), FileTranscriptionError) << name;
        EXPECT_EQ(transcription.transcriptionCheckpointStatus(changed), std::nullopt) << name;
    }
}
