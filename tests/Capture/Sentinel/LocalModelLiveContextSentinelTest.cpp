#include "Capture/Sentinel/LocalModelLiveContextSentinel.h"
#include "Support/FakeClock.h"
#include "Support/FakeSentinelModel.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class LocalModelLiveContextSentinelTest : public testing::Test {
  protected:
    /// True when the model was asked.
    bool ask(const SentinelObservation& observation) {
        work.endAll();
        question.reset();
        directive.reset();
        work.start([this, observation]() -> Async<> { directive = co_await sentinel.decide(observation); });
        runPendingEvents();
        return question.has_value();
    }
    QString decision() {
        runPendingEvents();
        const CaptureDirective& made = directive.value();
        return QStringList{rawValue(made.eventClass),       rawValue(made.captureProfile), rawValue(made.extendWindow),
                           rawValue(made.suspectedGap),     rawValue(made.confidence),     made.decisionSource,
                           made.referentId.value_or(u"-"_s)}
            .join(u' ');
    }

    FakeClock clock;
    std::optional<Promise<QByteArray>> question;
    LocalModelLiveContextSentinel sentinel{clock, std::make_unique<FakeSentinelModel>(question)};
    std::optional<CaptureDirective> directive;
    AsyncScope work;
};

}  // namespace

TEST_F(LocalModelLiveContextSentinelTest, AsksTheModelOnlyInDoubt) {
    const std::pair<SentinelObservation, bool> cases[] = {
        {{.trigger = u"weak.pointer-click"_s}, true}, {{.trigger = u"Weak.pointer-click"_s}, false},
        {{.trigger = u"content-growth"_s}, true},     {{.accessibilityStatus = u"timeout"_s}, true},
        {{.accessibilityStatus = u"ok"_s}, false},    {{.candidateReferentIDs = {u"cell"_s}}, true},
        {{.recentTranscript = u"This one"_s}, true},  {{.observedText = u"This one"_s}, false},
        {{.visualChangeScore = 0.01}, false},         {{.visualChangeScore = 0.1}, true},
        {{.visualChangeScore = 0.25}, false},
    };
    for (const auto& [observation, isInDoubt] : cases) {
        EXPECT_EQ(ask(observation), isInDoubt) << &observation - &cases[0].first;
        clock.advance(1500ms);
        EXPECT_TRUE(directive);
    }
    EXPECT_TRUE(ask(cases[0].first));
    clock.advance(1499ms);
    EXPECT_FALSE(ask(cases[0].first)) << "so soon after the last question";
    EXPECT_EQ(directive.value().decisionSource, u"rules-v1"_s);
}

TEST_F(LocalModelLiveContextSentinelTest, TrustsTheModelOnlyAsFarAsItGoes) {
    const SentinelObservation click{.trigger = u"weak.pointer-click"_s, .targetLocatorRefs = {u"cell"_s}};
    const QByteArray answer =
        R"({"schemaVersion": "recorder-signal.v1", "eventClass": "RESULT_APPEARED", "captureProfile": "KEEP_MINIMAL",
            "extendWindow": "MS_3000", "suspectedGap": "NONE", "confidence": "HIGH", "referentId": "cell"})";
    const QString failed =
        u"TARGET_FOCUS INTERACTION_RICH MS_3000 MISSING_VISUAL LOW rules-v1+fail-open:model-error -"_s;
    const std::tuple<QByteArray, QByteArray, QString> cases[] = {
        {"", "", u"RESULT_APPEARED INTERACTION_RICH MS_3000 NONE HIGH rules-v1+local-model cell"_s},
        {"\"cell\"", "\"row\"",
         u"RESULT_APPEARED INTERACTION_RICH MS_3000 MISSING_VISUAL LOW rules-v1+local-model -"_s},
        {"signal.v1", "signal.v2", failed},
        {"HIGH", "high", failed},
        {"{", "", failed},
    };
    for (const auto& [before, after, expected] : cases) {
        ASSERT_TRUE(ask(click));
        clock.advance(200ms);
        question->resolve(QByteArray(answer).replace(before, after));
        EXPECT_EQ(decision(), expected);
        EXPECT_EQ(directive->latencyMs, expected == failed ? std::nullopt : std::optional(200));
        clock.advance(1500ms);
    }

    ASSERT_TRUE(ask(click));
    clock.advance(1499ms);
    EXPECT_FALSE(directive);
    clock.advance(1ms);
    EXPECT_EQ(decision(), failed);
}

TEST_F(LocalModelLiveContextSentinelTest, LooksThroughALongTextWithoutHoldingUpTheInterface) {
    const SentinelObservation copy{.observedText = QString(1'000'000, u'-') + u"Error"_s};
    work.start([&]() -> Async<> { directive = co_await sentinel.decide(copy); });
    std::optional<bool> wasDecidedAtOnce;
    QTimer::singleShot(0, [&] { wasDecidedAtOnce = directive.has_value(); });
    waitUntil([&] { return directive.has_value(); });
    EXPECT_EQ(wasDecidedAtOnce, false);
    EXPECT_EQ(directive.value().eventClass, SentinelEventClass::errorOrBlocker);
}
