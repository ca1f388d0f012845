#include "Support/QmlWindow.h"

#include <QQmlPropertyMap>

using namespace Qt::StringLiterals;

namespace {

/// A task whose name is being changed, in a list that has keys of its own.
class TaskNameFieldTest : public testing::Test {
  protected:
    QString saved() const { return events[u"saved"_s].toString(); }

    struct Events : QQmlPropertyMap {
        Events() {
            insert(u"saved"_s, {});
            insert(u"key"_s, {});
            insert(u"isUnread"_s, true);
            insert(u"obstacle"_s, u""_s);
        }
    } events;
    QmlWindow window{R"(
        FocusScope {
            anchors.fill: parent
            focus: true
            Keys.onPressed: event => events.key = event.key

            FocusScope {
                objectName: "row"

                TaskRowView {
                    width: 300
                    focus: true
                    row: ({ title: "Old", details: "", isSelected: true, isPinned: false, needsName: false,
                            hasUnreadResult: events.isUnread, hasJob: false, job: {} })
                    obstacle: events.obstacle
                    renamingObstacle: events.obstacle
                    isOnlySelected: true
                    hasFocus: true
                    isCurrent: false
                    position: "1 of 1"
                    isRenaming: true
                    onRenameRequested: name => events.saved = name
                    onRenamingEnded: other.forceActiveFocus()
                }
            }
            Button {
                text: "Next"
            }
            Button {
                id: other
                text: "Other"
            }
        })",
                     {{u"events"_s, QVariant::fromValue<QQmlPropertyMap*>(&events)}}};
};

}  // namespace

TEST_F(TaskNameFieldTest, ReturnSaves) {
    EXPECT_EQ(window.focused(), u"Old");
    window.type(u"New"_s);
    window.press(Qt::Key_Return);
    EXPECT_EQ(saved(), u"New");
    EXPECT_EQ(window.focused(), u"Other");
}

TEST_F(TaskNameFieldTest, HandsOverTheNameAlsoWhileTheLibraryIsBusy) {
    events.insert(u"obstacle"_s, u"The library is busy"_s);
    window.type(u"New"_s);
    window.press(Qt::Key_Return);
    EXPECT_EQ(saved(), u"New");
    EXPECT_EQ(window.focused(), u"Other");
}

TEST_F(TaskNameFieldTest, WhatIsWrittenOutlivesNewsOfTheTask) {
    window.type(u"New"_s);
    events.insert(u"isUnread"_s, false);
    window.type(u" name"_s);
    EXPECT_EQ(window.focused(), u"New name");
}

TEST_F(TaskNameFieldTest, LeavingSavesAndTheListHearsNoKeys) {
    window.type(u"New"_s);
    // At the end of the text these do nothing there; the list would delete or move the task.
    for (const auto key : {Qt::Key_Delete, Qt::Key_Up, Qt::Key_Down, Qt::Key_End}) window.press(key);
    EXPECT_FALSE(events[u"key"_s].isValid());
    window.press(Qt::Key_Tab);
    EXPECT_EQ(saved(), u"New");
    EXPECT_EQ(window.focused(), u"Next") << "the user goes on there";

    window.find(u"row"_s)->forceActiveFocus();
    window.press(Qt::Key_Delete);
    EXPECT_EQ(events[u"key"_s], Qt::Key_Delete) << "the field is gone";
}

TEST_F(TaskNameFieldTest, LookingSomethingUpInAnotherWindowSavesNothingYet) {
    window.type(u"New"_s);
    QWindow other;
    other.show();
    other.requestActivate();
    waitUntil([&] { return other.isActive(); });
    EXPECT_EQ(saved(), u"");
}

TEST_F(TaskNameFieldTest, EscapeKeepsTheOldName) {
    window.type(u"New"_s);
    window.press(Qt::Key_Escape);
    EXPECT_EQ(saved(), u"");
    EXPECT_EQ(window.focused(), u"Other");
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
