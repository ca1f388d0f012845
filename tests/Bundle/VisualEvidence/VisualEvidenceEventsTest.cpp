#include "Bundle/VisualEvidence/VisualEvidenceEvents.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace VisualEvidenceEvents;
using testing::ElementsAre;

namespace {

SessionEvent event(const QString& type, const JSONValue::Object& payload = {},
                   CaptureChannel source = CaptureChannel::application) {
    return {.type = type, .source = source, .payload = payload};
}

JSONValue point(const JSONValue& displayID) { return JSONValue::Object{{u"displayID"_s, displayID}}; }

}  // namespace

TEST(VisualEvidenceEvents, RecognisesWhatHappened) {
    const JSONValue::Object completed{{u"status"_s, u"Completed"_s}};
    const JSONValue::Object denied{{u"status"_s, u"DENIED"_s}};
    const JSONValue::Object appeared{{u"eventClass"_s, u"result_appeared"_s}};
    const struct {
        bool (*recognises)(const SessionEvent&);
        std::vector<SessionEvent> these;
        std::vector<SessionEvent> notThese;
    } cases[] = {
        {isContextBoundaryEvent,
         {event(u"WINDOW.CHANGED"_s), event(u"x"_s, {}, CaptureChannel::window),
          event(u"x"_s, {}, CaptureChannel::url)},
         {event(u"x"_s), event(u"window"_s)}},
        {isErrorOrBlocker,
         {event(u"capture.gap"_s), event(u"session.error"_s), event(u"x"_s, denied),
          event(u"x"_s, {{u"eventClass"_s, u"error_or_blocker"_s}})},
         {event(u"x"_s, completed), event(u"x"_s, {{u"status"_s, 1}})}},
        {isResult,
         {event(u"semantic.action"_s, completed), event(u"capture.result"_s, appeared), event(u"semantic.result"_s),
          event(u"semantic.result.shown"_s), event(u"upload.Result"_s), event(u"x.result-appeared"_s)},
         {event(u"semantic.action"_s, {{u"status"_s, u"started"_s}}), event(u"capture.result"_s),
          event(u"session.result"_s), event(u"results"_s)}},
        {isSubmit,
         {event(u"unsaved.note"_s), event(u"x"_s, {{u"kind"_s, u"Submit-or-send"_s}}),
          event(u"x"_s, {{u"trigger"_s, u"publish"_s}}), event(u"input.key"_s, {{u"key"_s, u"Return"_s}})},
         {event(u"session.save"_s), event(u"input.key"_s, {{u"key"_s, u"a"_s}}),
          event(u"x"_s, {{u"key"_s, u"return"_s}})}},
    };
    for (const auto& [recognises, these, notThese] : cases) {
        for (const SessionEvent& event : these) EXPECT_TRUE(recognises(event)) << event.type.toStdString();
        for (const SessionEvent& event : notThese) EXPECT_FALSE(recognises(event)) << event.type.toStdString();
    }
}

TEST(VisualEvidenceEvents, TakesTheLastTextBeforeEachSubmit) {
    const auto at = [](qint64 offsetMs, const QString& type, const std::optional<QString>& contextRef) {
        return SessionEvent{.type = type, .offsetMs = offsetMs, .contextRef = contextRef};
    };
    const QString typing = u"keyboard.text-burst"_s;
    const std::vector<SessionEvent> events{at(1000, typing, u"mail"_s),  at(1500, typing, u"sheet"_s),
                                           at(2000, typing, u"mail"_s),  at(2500, typing, {}),
                                           at(3500, typing, u"sheet"_s), at(4000, u"form.TEXT_INPUT"_s, u"mail"_s)};
    const auto finalTimes = [&](const std::optional<QString>& submittedIn) {
        std::vector<qint64> times;
        for (const SessionEvent& event : finalTextInputEvents(events, {at(3000, u"x"_s, submittedIn)})) {
            times.push_back(event.offsetMs);
        }
        return times;
    };
    EXPECT_THAT(finalTimes(u"mail"_s), ElementsAre(2000, 2500, 3500, 4000));
    EXPECT_THAT(finalTimes({}), ElementsAre(1500, 2000, 2500, 3500, 4000));
}

TEST(VisualEvidenceEvents, FindsTheDisplayOfAnAction) {
    const ContextSnapshot window{.windowFrame = ScreenRect{.displayID = 9}};
    const ContextSnapshot unknown{.windowFrame = ScreenRect{.displayID = 0}};
    const std::pair<JSONValue::Object, quint32> cases[] = {
        {{{u"point"_s, point(2.0)}, {u"endPoint"_s, point(3)}}, 2},
        {{{u"point"_s, point(0)}, {u"endPoint"_s, point(4294967295)}}, 4294967295},
        {{{u"point"_s, point(2.5)}, {u"attributes"_s, JSONValue::Object{{u"endPoint"_s, point(4)}}}}, 4},
        {{{u"point"_s, point(4294967296)}, {u"endPoint"_s, point(u"3"_s)}, {u"attributes"_s, 1}}, 9},
    };
    for (const auto& [payload, display] : cases) EXPECT_EQ(actionDisplayID(event(u"x"_s, payload), &window), display);
    EXPECT_EQ(actionDisplayID(event(u"x"_s), &unknown), std::nullopt);
    EXPECT_EQ(actionDisplayID(event(u"x"_s), nullptr), std::nullopt);
}
