#include "App/Library/NoteTranscription.h"
#include "Support/FakeSpeechEngines.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

class NoteTranscriptionTest : public testing::Test {
  protected:
    /// What the engine hears; each sentence is as certain as its number says.
    void hear(const std::vector<std::pair<QString, double>>& sentences) {
        engines.outcome.segments.clear();
        for (const auto& [text, confidence] : sentences) {
            engines.outcome.segments.push_back({.text = text, .isFinal = true, .confidence = confidence});
        }
    }
    std::optional<SpokenText> transcribe() { return runAsync(notes.transcribe(u"/notes/1/note.m4a"_s)); }

    Activity activity;
    FakeSpeechEngines engines;
    SessionTranscription transcription{u"/captures"_s, engines};
    NoteTranscription notes{activity, transcription};
};

}  // namespace

TEST_F(NoteTranscriptionTest, TellsWhatWasSaidAndWhetherThatIsDoubtful) {
    hear({{u"Leave out the members."_s, 0.9}, {u"Then save the list."_s, 0.5}});
    const QString text = u"Leave out the members. Then save the list."_s;
    EXPECT_EQ(transcribe(), (SpokenText{text, false})) << "its numbers mean something else";
    engines.identifier = u"apple.speech-file"_s;
    EXPECT_EQ(transcribe(), (SpokenText{text, true}));
    hear({{u"Leave out the members."_s, 0.9}});
    EXPECT_EQ(transcribe(), (SpokenText{u"Leave out the members."_s, false}));

    engines.outcome.gaps = {{1000, 2000, u"too slow"_s}};
    EXPECT_EQ(transcribe(), std::nullopt) << "half a rule is worse than none";
    engines.outcome = {};
    EXPECT_EQ(transcribe(), std::nullopt);
    engines.identifier.clear();
    EXPECT_EQ(transcribe(), std::nullopt);
}

TEST_F(NoteTranscriptionTest, GivesWayToRecordingsAndToTheEnd) {
    hear({{u"Leave out the members."_s, 0.9}});
    int begun = 0;
    Promise<> heard;
    engines.meanwhile = [&]() -> Async<> {
        ++begun;
        co_await heard.future();
    };
    std::optional<AsyncResult<std::optional<SpokenText>>> result;
    AsyncScope scope;
    const auto begin = [&] {
        result.reset();
        scope.start([&]() -> Async<> { result.emplace(co_await notes.transcribe(u"/notes/1/note.m4a"_s).result()); });
        runPendingEvents();
    };
    activity.set(&Activity::State::processing, ProcessingPhase::transcribing);
    begin();
    EXPECT_EQ(begun, 0);
    activity.set(&Activity::State::processing, ProcessingPhase::idle);
    runPendingEvents();
    EXPECT_EQ(begun, 1);

    activity.set(&Activity::State::recording, RecordingPhase::preparing);
    activity.set(&Activity::State::recording, RecordingPhase::recording);
    heard.resolve();
    runPendingEvents();
    EXPECT_FALSE(result) << "it has ended";
    activity.set(&Activity::State::recording, RecordingPhase::idle);
    runPendingEvents();
    EXPECT_EQ(begun, 2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->take()->words, u"Leave out the members.");

    heard = {};
    begin();
    EXPECT_EQ(begun, 3);
    activity.set(&Activity::State::isTerminating, true);
    runPendingEvents();
    ASSERT_TRUE(result);
    EXPECT_THROW(result->take(), CancelledError);
}
