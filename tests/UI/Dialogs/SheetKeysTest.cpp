#include "App/Notices.h"
#include "Style/UserHands.h"
#include "Support/QmlWindow.h"

#include <QQmlPropertyMap>

using namespace Qt::StringLiterals;

namespace {

/// Somebody uses the keyboard, and a question shows itself.
class SheetKeysTest : public testing::Test {
  protected:
    SheetKeysTest() {
        waitUntil([] { return !UserHands::shared().areBusy(); });  // after the last test
    }

    void ask(const QString& message) { events.insert(u"message"_s, message); }
    bool isAsked() const { return window.focused() == u"Done"; }
    int answers() const { return events[u"answers"_s].toInt(); }
    /// As soon as whoever looks at the screen can have seen the question.
    void answer() {
        waitUntil([] { return !UserHands::shared().areKeysDropped(); });
        press(u"\n"_s);
    }
    void press(const QString& keys) {
        for (const QChar key : keys) {
            window.press(key == u'\n'     ? Qt::Key_Return
                         : key == u'\x1b' ? Qt::Key_Escape
                         : key == u' '    ? Qt::Key_Space
                                          : Qt::Key_unknown,
                         {}, 0, key);
        }
    }

    struct Events : QQmlPropertyMap {
        Events() {
            insert(u"written"_s, u""_s);
            insert(u"message"_s, u""_s);
            insert(u"answers"_s, 0);
            insert(u"isNaming"_s, false);
            insert(u"isCalled"_s, true);
        }
    } events;
    QmlWindow window{R"(
        Item {
            anchors.fill: parent

            TextField {
                width: 300
                focus: true
                onAccepted: window.events.written = text
                Keys.onEscapePressed: window.events.written = "nothing"
            }
            Question {
                message: window.events.message
                isWanted: message
                onClosed: window.events.message = ""

                Button {
                    text: "Done"
                    focus: true
                    onClicked: {
                        ++window.events.answers
                        window.events.message = ""
                    }
                }
            }
            Popup {
                isWanted: window.events.isNaming
                isCalled: window.events.isCalled
                modal: true
                focus: true
                beginning: name
                contentItem: TextField {
                    id: name

                    onAccepted: window.events.isNaming = false
                }
            }
        })",
                     {{u"events"_s, QVariant::fromValue<QQmlPropertyMap*>(&events)}}};
};

struct Habit {
    const char* name;
    QString typed;  ///< nothing: the user has clicked into the field
    QString end;    ///< the key for which the question waits
    QString after;
    QString written;
};
void PrintTo(const Habit& habit, std::ostream* out) { *out << habit.name; }

class HabitTest : public SheetKeysTest, public testing::WithParamInterface<Habit> {};

}  // namespace

TEST_P(HabitTest, AnswersNoQuestionThatWasNotSeen) {
    const auto& [name, typed, end, after, written] = GetParam();
    if (typed.isEmpty()) window.click({150, 10});
    press(typed);
    ask(u"The disk is full."_s);
    if (!typed.isEmpty()) EXPECT_FALSE(isAsked());
    press(end);
    waitUntil([this] { return isAsked(); });
    press(after);
    EXPECT_TRUE(isAsked());
    EXPECT_EQ(events[u"written"_s], written);
    answer();
    EXPECT_EQ(answers(), 1);
    EXPECT_FALSE(isAsked());
}

INSTANTIATE_TEST_SUITE_P(
    All, HabitTest,
    testing::Values(Habit{"a return after a click", {}, {}, u"\n"_s, {}},
                    Habit{"the end of a name, confirmed twice", u"Report"_s, u"\n"_s, u"\n"_s, u"Report"_s},
                    Habit{"a name that is given up", u"Report"_s, u"\x1b"_s, u"\x1b"_s, u"nothing"_s},
                    Habit{"a sentence after a click", {}, {}, u"Open the list\n"_s, {}}));

TEST_F(SheetKeysTest, TheKeyboardIsForTheSheetThatComesToTheFront) {
    ask(u"The disk is full."_s);
    waitUntil([this] { return isAsked(); });
    events.insert(u"isNaming"_s, true);
    press(u"Report"_s);
    EXPECT_EQ(window.focused(), u"Report") << "the user has called it";
    press(u"\n\n"_s);
    EXPECT_TRUE(isAsked()) << "it lay behind";

    waitUntil([] { return !UserHands::shared().areKeysDropped(); });
    ask(u"The recording has ended."_s);
    press(u"\n"_s);
    EXPECT_TRUE(isAsked()) << "it says something else than a moment ago";
    answer();
    EXPECT_EQ(answers(), 1);

    events.insert(u"isNaming"_s, true);
    press(u" for"_s);
    ask(u"The disk is full."_s);
    waitUntil([this] { return isAsked(); });
    answer();
    press(u" May"_s);
    EXPECT_EQ(window.focused(), u"Report for May");
}

TEST_F(SheetKeysTest, ASheetThatWaitsComesAsSoonAsTheUserCallsIt) {
    events.insert(u"isCalled"_s, false);
    press(u"Weekly"_s);
    events.insert(u"isNaming"_s, true);
    press(u" sales"_s);
    events.insert(u"isCalled"_s, true);
    press(u"Report"_s);
    EXPECT_EQ(window.focused(), u"Report");
}

TEST(NoticeAlert, LiesInFrontWithEachNewMessage) {
    Notices notices;
    QQmlPropertyMap events;
    QmlWindow window(R"(
        Item {
            anchors.fill: parent

            NoticeAlert {
                notices: window.notices
            }
            Popup {
                isWanted: window.events.isNaming ?? false
                isCalled: true
                modal: true
                focus: true
                beginning: name
                contentItem: TextField {
                    id: name

                    text: "Report"
                }
            }
        })",
                     {{u"events"_s, QVariant::fromValue(&events)}, {u"notices"_s, QVariant::fromValue(&notices)}});
    const auto tell = [&] { notices.post(u"Not saved"_s, u"The disk is full."_s); };
    tell();
    waitUntil([&] { return window.focused() == u"Done"; });
    events.insert(u"isNaming"_s, true);
    waitUntil([&] { return window.focused() == u"Report"; });
    tell();
    waitUntil([&] { return window.focused() == u"Done"; });
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
