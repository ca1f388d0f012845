#include "Capture/Accessibility/ClickedTabs.h"
#include "Capture/Accessibility/PointedElement.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(ClickedTabsTest, AreToldAsClosedWhereverTheButtonForItLies) {
    SystemClock clock;
    const auto applications = std::make_shared<RunningApplications>();
    const auto time = std::make_shared<QuestionTime>(clock);
    const TemporaryFolder folder;
    // Some programs only tell where the name of a tab stands.
    const Program program(*applications, u"Plans"_s, u"/usr/lib/qt6/bin/qml"_s, {folder.write("tabs.qml", R"(
import QtQuick

Window {
    id: plans
    title: "Plans"
    visible: true
    width: 800
    height: 50
    Component {
        id: question
        Window {
            transientParent: plans
            flags: Qt.Dialog
            y: 300
            width: 100
            height: 100
            visible: true
        }
    }
    Timer {
        id: asking
        interval: 300
        onTriggered: question.createObject(plans)
    }
    Item {
        width: 800
        height: 50
        Accessible.role: Accessible.PageTabList
        Repeater {
            model: ListModel {
                id: tabs
                ListElement { name: "Offers"; begin: 0; told: 200 }
                ListElement { name: "Minutes"; begin: 0; told: 150 }
                ListElement { name: "Notes"; begin: 70; told: 50 }
                ListElement { name: "Costs"; begin: 0; told: 200 }
                ListElement { name: "Unsaved"; begin: 0; told: 200 }
            }
            Item {
                x: 200 * index + begin
                width: told
                height: 50
                Accessible.role: Accessible.PageTab
                Accessible.name: name
                MouseArea {
                    x: -begin
                    width: 200
                    height: 50
                    acceptedButtons: Qt.LeftButton | Qt.MiddleButton
                    onClicked: mouse => {
                        if (mouse.x <= 150 && mouse.button !== Qt.MiddleButton) return
                        name === "Unsaved" ? asking.start() : tabs.remove(index)
                    }
                    onDoubleClicked: asking.start()
                }
            }
        }
    }
}
)")});
    AccessibilitySnapshotReader reader(clock, *applications, AccessibilityReadPolicy::click, time);
    ClickedTabs tabs(clock, applications, time);
    const auto click = [&](int x, const QString& expected, int button = ObservedInputEvent::leftButton) {
        const DesktopWindow window = program.window();
        const QPoint place = window.frame.bottomLeft() + QPoint(x, -25);
        ClickedElement element;
        waitUntil([&] {
            element = runAsync(PointedElement::ask(reader, *applications, place, window));
            return element.tab && element.tab->name == expected;
        });
        const QString number = QString::number(button == ObservedInputEvent::middleButton ? 2 : 1);
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"click"_s, number});
        const ObservedInputEvent press{.buttonNumber = button, .windowID = window.id};
        return runAsync(tabs.closedBy(press, element, [] { return false; }));
    };
    const auto closed = [](const QString& name) {
        return ClickedElement{.role = u"page tab"_s, .name = name, .isClosedTab = true};
    };
    EXPECT_FALSE(click(100, u"Offers"_s).isClosedTab) << "only chosen";
    EXPECT_EQ(click(185, u"Offers"_s), closed(u"Offers"_s));
    EXPECT_EQ(click(165, u"Minutes"_s), closed(u"Minutes"_s));
    EXPECT_EQ(click(185, u"Notes"_s), closed(u"Notes"_s));
    EXPECT_EQ(click(100, u"Costs"_s, ObservedInputEvent::middleButton), closed(u"Costs"_s));
    EXPECT_EQ(click(185, u"Unsaved"_s), closed(u"Unsaved"_s)) << "its program asks first";

    const auto elements = ClickedElements::ofDesktop(clock, applications, time, [] { return 0ns; });
    elements->start();
    const DesktopWindow window = program.window();
    ObservedInputEvent press{.kind = ObservedInputKind::pointerDown,
                             .location = window.frame.bottomLeft() + QPoint(20, -25),
                             .buttonNumber = ObservedInputEvent::leftButton,
                             .topLevelID = window.topLevelID,
                             .windowID = window.id};
    run(u"xdotool"_s, {u"mousemove"_s, QString::number(press.location.x()), QString::number(press.location.y())});
    ClickedElement renamed;
    waitUntil([&] {
        bool isRepeated = false;
        run(u"xdotool"_s, {u"mousedown"_s, u"1"_s});
        press.time = clock.monotonic();
        auto element = elements->at(press);
        QTimer::singleShot(150ms, [&] {
            elements->noteRepeatedPress();
            run(u"xdotool"_s, {u"mouseup"_s, u"1"_s, u"click"_s, u"1"_s});
            isRepeated = true;
        });
        renamed = runAsync(std::move(element));
        waitUntil([&] { return isRepeated; });
        return renamed.role.has_value();
    });
    EXPECT_EQ(renamed.name, u"Unsaved"_s);
    EXPECT_FALSE(renamed.isClosedTab) << "the double click has opened a dialog for a new name";
}
