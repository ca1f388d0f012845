#include "Support/QmlWindow.h"
#include "Support/ScreenReaderUser.h"

#include <QInputMethodEvent>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

QStringList told;

/// Writes down what is told of texts: what went and came at which place, and what is selected.
void listen(QAccessibleEvent* event) {
    if (event->type() == QAccessible::TextUpdated) {
        const auto& change = static_cast<const QAccessibleTextUpdateEvent&>(*event);
        told += u"%1 -%2 +%3"_s.arg(change.changePosition()).arg(change.textRemoved(), change.textInserted());
    } else if (event->type() == QAccessible::TextSelectionChanged) {
        const auto& selection = static_cast<const QAccessibleTextSelectionEvent&>(*event);
        told += u"%1 to %2"_s.arg(selection.selectionStart()).arg(selection.selectionEnd());
    }
}

class SpokenEditingTest : public testing::TestWithParam<QString> {
  protected:
    SpokenEditingTest() {
        QAccessible::installUpdateHandler(&listen);
        field->forceActiveFocus();
        told.clear();
    }

    QStringList after(const std::function<void()>& act) const {
        act();
        return std::exchange(told, {});
    }
    QStringList afterKey(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        return after([&] { window.press(key, modifiers); });
    }

    const ScreenReaderUser user;
    QmlWindow window{R"(Column {
        TextField { objectName: "line"; text: "hello" }
        TextArea { objectName: "text"; text: "hello" }
        TextField { objectName: "secret"; text: "hello"; echoMode: TextInput.Password }
    })"};
    QQuickItem* const field = window.find(GetParam());
};

using ReadableField = SpokenEditingTest;
using HiddenField = SpokenEditingTest;

}  // namespace

TEST_P(ReadableField, TellsWhatIsTypedDeletedAndSelectedWhereItHappens) {
    field->setProperty("cursorPosition", 3);
    EXPECT_THAT(after([&] { window.type(u"l"_s); }), ElementsAre(u"3 - +l"_s)) << "and not behind the next one";
    EXPECT_THAT(afterKey(Qt::Key_Backspace), ElementsAre(u"3 -l +"_s));
    EXPECT_THAT(afterKey(Qt::Key_Delete), ElementsAre(u"3 -l +"_s));
    EXPECT_THAT(afterKey(Qt::Key_Left, Qt::ShiftModifier), ElementsAre(u"2 to 3"_s));
    EXPECT_THAT(afterKey(Qt::Key_A, Qt::ControlModifier), ElementsAre(u"0 to 4"_s));
    EXPECT_THAT(after([&] { window.type(u"x"_s); }), testing::Contains(u"0 -helo +x"_s));
    afterKey(Qt::Key_A, Qt::ControlModifier);
    EXPECT_THAT(afterKey(Qt::Key_X, Qt::ControlModifier), testing::Contains(u"0 -x +"_s));
    field->setProperty("text", u"😀"_s);
    EXPECT_THAT(after([&] { field->setProperty("text", u"😁"_s); }), testing::Contains(u"0 -😀 +😁"_s))
        << "never half a character";
}

TEST_P(ReadableField, TellsOfAComposedWordOnceItIsChosen) {
    field->setProperty("cursorPosition", 5);
    told.clear();
    EXPECT_THAT(after([&] {
                    for (const auto& letters : {u"n"_s, u"ni"_s}) {
                        QInputMethodEvent composed(letters, {});
                        QCoreApplication::sendEvent(field, &composed);
                    }
                }),
                IsEmpty());
    EXPECT_THAT(after([&] {
                    QInputMethodEvent chosen;
                    chosen.setCommitString(u"你"_s);
                    QCoreApplication::sendEvent(field, &chosen);
                }),
                ElementsAre(u"5 - +你"_s));
}

TEST_P(HiddenField, TellsOnlyHowMuchChanges) {
    field->setProperty("cursorPosition", 5);
    EXPECT_THAT(after([&] { window.type(u"x"_s); }), ElementsAre(u"5 - +•"_s));
    EXPECT_THAT(afterKey(Qt::Key_Backspace), ElementsAre(u"5 -• +"_s));
}

INSTANTIATE_TEST_SUITE_P(Fields, ReadableField, testing::Values(u"line"_s, u"text"_s));
INSTANTIATE_TEST_SUITE_P(Fields, HiddenField, testing::Values(u"secret"_s));

int main(int argc, char** argv) { return runSpokenWindowTests(argc, argv, ScreenReaderUser::arrives); }
