#include "Core/Files/FileError.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"
#include "Support/WavFile.h"
#include "UI/Detail/NoteTexts.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

class NoteTextsTest : public testing::Test {
  protected:
    VantleBundleSupplement note(const QString& id, std::chrono::seconds length = std::chrono::seconds(1)) const {
        return {.id = id,
                .kind = VantleBundleSupplementKind::audio,
                .sourcePath = folder.write(id + u".wav"_s, wavFile(quint32(length.count()) * 10'000))};
    }
    Async<std::optional<SpokenText>> transcribe(QString path) {
        begun.push_back(QFileInfo(path).baseName());
        const auto end = qScopeGuard([this] { ++ended; });
        co_return co_await answers.emplace_back().future();
    }
    /// Goes on as far as it can.
    void follow(const std::vector<VantleBundleSupplement>& files) {
        texts.follow(files);
        runPendingEvents();
    }
    /// Somebody waits who has saved. Each look takes as long as `step` says; returns how much time has passed.
    std::chrono::nanoseconds await(std::chrono::seconds step) {
        const std::chrono::nanoseconds start = clock.monotonic();
        bool isOver = false;
        AsyncScope scope;
        scope.start([&]() -> Async<> {
            co_await texts.soon();
            isOver = true;
        });
        waitUntil([&] {
            clock.advance(step);
            return isOver;
        });
        return clock.monotonic() - start;
    }

    const TemporaryFolder folder;
    FakeClock clock;
    std::vector<Promise<std::optional<SpokenText>>> answers;
    std::vector<QString> begun, arrived;
    int ended = 0;
    NoteTexts texts{clock, std::bind_front(&NoteTextsTest::transcribe, this),
                    [this](const QString& id, const SpokenText&) { arrived.push_back(id); }};
};

}  // namespace

TEST_F(NoteTextsTest, TakesOneAfterTheOtherAndEndsWithTheNote) {
    const VantleBundleSupplement picture{.id = u"picture"_s};
    const VantleBundleSupplement first = note(u"first"_s), second = note(u"second"_s), third = note(u"third"_s);
    follow({picture, first, second, third});
    EXPECT_THAT(begun, ElementsAre(u"first"));
    follow({picture, second, third});
    EXPECT_EQ(ended, 1);
    EXPECT_THAT(begun, ElementsAre(u"first", u"second"));

    texts.endWork();
    EXPECT_EQ(ended, 2);
    follow({second, third});
    EXPECT_THAT(begun, ElementsAre(u"first", u"second", u"second")) << "it has had no answer";
    for (int note = 0; note < 2; ++note) {
        answers.back().resolve(SpokenText{u"Leave out the members."_s});
        runPendingEvents();
    }
    EXPECT_THAT(arrived, ElementsAre(u"second", u"third"));

    const VantleBundleSupplement fourth = note(u"fourth"_s);
    follow({fourth});
    answers.back().fail(std::make_exception_ptr(Error(u"crashed"_s)));
    runPendingEvents();
    follow({fourth});
    EXPECT_THAT(arrived, ElementsAre(u"second", u"third"));
    EXPECT_EQ(begun.size(), 5) << "it is tried once";

    const VantleBundleSupplement fifth = note(u"fifth"_s);
    follow({fifth});
    answers.back().fail(std::make_exception_ptr(FileError(FileError::Task::write, u"checkpoint"_s, ENOSPC)));
    runPendingEvents();
    follow({fifth});
    answers.back().resolve(SpokenText{u"Leave out the members."_s});
    runPendingEvents();
    EXPECT_THAT(arrived, ElementsAre(u"second", u"third", u"fifth")) << "there is room again";
}

TEST_F(NoteTextsTest, KeepsNobodyWaitingForLong) {
    await(std::chrono::seconds(0));
    follow({note(u"short"_s)});
    EXPECT_GE(await(std::chrono::seconds(1)), NoteTexts::patience);
    follow({note(u"short"_s), note(u"long"_s, std::chrono::seconds(NoteTexts::longestAwaited))});
    await(std::chrono::seconds(0));
}
