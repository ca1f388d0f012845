#include "Support/QmlWindow.h"

using namespace Qt::StringLiterals;

TEST(ScrollingPage, KeepsWhatTheUserWorksAtWhereItIs) {
    // A strip of pictures takes the presses on it for itself.
    QmlWindow window(R"(ScrollingPage {
        objectName: "page"
        leavesGap: true
        anchors.fill: parent

        Column {
            Text {
                objectName: "message"
                text: "Not saved yet"
                height: 70
                visible: false
            }
            TextArea {
                objectName: "space"
                width: 100
                height: 900
            }
            ListView {
                width: 700
                height: 100
                orientation: ListView.Horizontal
                model: 3
                delegate: Button {
                    objectName: "picture " + index
                    text: index
                }
            }
            Item {
                width: 1
                height: 900
            }
        }
    })");
    auto* const page = window.find(u"page"_s);
    const auto* const picture = window.find(u"picture 1"_s);
    page->setProperty("contentY", 700);
    const auto place = [&] { return picture->mapToScene(QPointF(5, 5)); };
    const QPointF pressed = place();
    window.click(pressed);

    auto* const message = window.find(u"message"_s);
    for (const bool isShown : {true, false}) {
        message->setVisible(isShown);
        waitUntil([&] { return page->property("contentY").toInt() == (isShown ? 770 : 700); });
        EXPECT_EQ(place(), pressed);
    }

    // Whoever has scrolled away from it looks at something else.
    page->setProperty("contentY", 0);
    const QPointF below = place();
    message->setVisible(true);
    waitUntil([&] { return place() != below; });
    EXPECT_EQ(page->property("contentY").toInt(), 0);

    // Also where there is nothing left to scroll
    const auto* const space = window.find(u"space"_s);
    const qreal top = space->mapToScene({}).y();
    window.click(space->mapToScene(QPointF(0.5, 50)));
    for (const bool isShown : {false, true}) {
        message->setVisible(isShown);
        waitUntil([&] { return page->property("gap").toInt() == (isShown ? 0 : 70); });
        EXPECT_EQ(space->mapToScene({}).y(), top);
    }

    // The gap closes when the user looks for more, and by itself when nobody's hands are at work.
    for (const bool isScrolled : {true, false}) {
        message->setVisible(true);
        waitUntil([&] { return page->property("contentY").toInt() == (isScrolled ? 0 : 70); });
        page->setProperty("contentY", 0);
        message->setVisible(false);
        waitUntil([&] { return page->property("gap").toInt() == 70; });
        if (isScrolled) {
            window.turnWheel(1);
            EXPECT_EQ(page->property("gap").toInt(), 0);
        }
        waitUntil([&] { return page->property("gap").toInt() == 0; });
    }
}

TEST(ScrollingPage, TakesThePlaceOfAMessageThatGoesWithItsButton) {
    QmlWindow window(R"(ScrollingPage {
        objectName: "page"
        leavesGap: true
        anchors.fill: parent

        Column {
            id: message

            property bool isAnswered: false

            visible: !isAnswered
            Text {
                text: "Not saved yet"
                height: 70
                visible: !message.isAnswered
            }
            Button {
                objectName: "answer"
                text: "Go On"
                onClicked: message.isAnswered = true
            }
        }
        Item {
            objectName: "space"
            width: 1
            height: 900
        }
    })");
    const auto* const answer = window.find(u"answer"_s);
    const auto* const space = window.find(u"space"_s);
    const QPointF top = answer->parentItem()->mapToScene({});
    window.click(answer->mapToScene({5, 5}));
    waitUntil([&] { return answer->y() == 0; });
    waitUntil([&] { return space->mapToScene({}) == top; });
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
