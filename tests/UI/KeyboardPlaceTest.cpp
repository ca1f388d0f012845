#include "Support/QmlWindow.h"
#include "UI/KeyboardPlace.h"

using namespace Qt::StringLiterals;

namespace {

class KeyboardPlaceTest : public testing::Test {
  protected:
    QQuickItem& item(const QString& name) const { return *window.find(name); }
    void use(const QString& name) {
        item(name).forceActiveFocus(Qt::TabFocusReason);
        window.press(Qt::Key_Shift);  // by keyboard
    }
    /// Until the keyboard stays where it is.
    void waitForRest() const {
        const auto* const settling = place->findChild<QTimer*>();
        EXPECT_TRUE(settling->isActive());
        waitUntil([&] { return !settling->isActive(); });
    }
    void expectFocus(const QString& text) {
        waitUntil([&] { return window.focused() == text; });
    }

    QmlWindow window{
        uR"(FocusScope {
        id: page
        objectName: "page"
        anchors.fill: parent
        focus: true
        property var agents: ["One", "Two", "Three"]
        property bool hasKey: true
        property bool isTesting: false
        property bool isRead: true

        Column {
            objectName: "beside"
            Column {
                Repeater {
                    model: page.agents
                    Row {
                        required property string modelData
                        Button { text: "Open " + modelData }
                        Button {
                            objectName: "change " + parent.modelData
                            text: "Change " + parent.modelData
                            Accessible.name: "Change"
                        }
                    }
                }
                Button { objectName: "add"; text: "Add" }
            }
            Row {
                Button { objectName: "help"; text: "Help" }
                Button { text: "Send"; highlighted: true }
                Button { objectName: "test"; text: "Test"; visible: page.hasKey; enabled: !page.isTesting }
                Button { objectName: "remove"; text: "Remove"; isDestructive: true; visible: page.hasKey }
                Button { text: "Remove All"; isDestructive: true }
            }
            Loader {
                objectName: "editor"
                sourceComponent: Loader { sourceComponent: page.isRead ? contents : reading }
            }
        }
        Component {
            id: contents

            Column {
                Button { text: "Before" }
                TextArea { objectName: "text"; text: "Copy it"; Accessible.name: "Task" }
            }
        }
        Component {
            id: reading

            Label { text: "Reading…"; activeFocusOnTab: true }
        }
        Popup {
            id: question
            modal: true
            focus: true
            Button { objectName: "yes"; text: "Yes"; focus: true; onClicked: question.close() }
        }
        function ask() { question.open() }
    })"_s.toUtf8()};
    QQuickItem* const page = window.find(u"page"_s);
    const KeyboardPlace* const place = new KeyboardPlace(*page->window());
};

}  // namespace

TEST_F(KeyboardPlaceTest, GoesToTheSameButtonOfTheNextRowAndThenToTheNearestOne) {
    use(u"change Two"_s);
    page->setProperty("agents", QStringList{u"One"_s, u"Three"_s});
    expectFocus(u"Change Three"_s);
    page->setProperty("agents", QStringList());
    expectFocus(u"Add"_s);
}

TEST_F(KeyboardPlaceTest, GoesOnInATextWhosePageWasMadeAnew) {
    use(u"text"_s);
    item(u"text"_s).setProperty("cursorPosition", 4);
    const auto makeAnew = [this] {
        item(u"editor"_s).setProperty("active", false);
        runPendingEvents();
        item(u"editor"_s).setProperty("active", true);
    };
    makeAnew();
    expectFocus(u"Copy it"_s);
    EXPECT_EQ(item(u"text"_s).property("cursorPosition"), 4);

    page->setProperty("isRead", false);
    makeAnew();
    expectFocus(u"Reading…"_s);
    page->setProperty("isRead", true);
    expectFocus(u"Copy it"_s);
}

TEST_F(KeyboardPlaceTest, LeavesADialogForWhatIsNearTheButtonThatHasOpenedIt) {
    use(u"change Three"_s);
    QMetaObject::invokeMethod(page, "ask");
    expectFocus(u"Yes"_s);
    page->setProperty("agents", QStringList{u"One"_s, u"Two"_s});
    window.press(Qt::Key_Return);
    expectFocus(u"Change Two"_s);
}

TEST_F(KeyboardPlaceTest, ComesBackToAButtonThatWasBusyAndNeverGoesToOneThatRemovesSomething) {
    use(u"test"_s);
    page->setProperty("isTesting", true);
    QMetaObject::invokeMethod(page, "ask");
    expectFocus(u"Yes"_s);
    window.press(Qt::Key_Return);
    waitForRest();
    EXPECT_EQ(window.focused(), u""_s);
    page->setProperty("isTesting", false);
    expectFocus(u"Test"_s);
    waitUntil([this] { return item(u"test"_s).property("visualFocus").toBool(); });

    use(u"remove"_s);
    page->setProperty("hasKey", false);
    expectFocus(u"Help"_s);

    page->setProperty("hasKey", true);
    use(u"remove"_s);
    QMetaObject::invokeMethod(page, "ask");
    expectFocus(u"Yes"_s);
    item(u"change One"_s).setFocus(true);  // the page goes on elsewhere, and that place vanishes too
    page->setProperty("agents", QStringList());
    window.press(Qt::Key_Return);
    expectFocus(u"Test"_s);
}

TEST_F(KeyboardPlaceTest, NeverGoesToWhatAPlaceIsForNorBackToWhatTheUserHasLeft) {
    use(u"test"_s);
    page->setProperty("hasKey", false);
    expectFocus(u"Help"_s);  // "Send" is nearer

    item(u"beside"_s).forceActiveFocus();  // as by a click there
    waitForRest();
    window.press(Qt::Key_Shift);
    item(u"help"_s).setVisible(false);
    waitForRest();
    EXPECT_EQ(window.focused(), u""_s);
}

TEST_F(KeyboardPlaceTest, StaysAwayFromWhatNobodySeesWhenTheMouseIsUsed) {
    use(u"change Two"_s);
    window.click({790, 590});
    page->setProperty("agents", QStringList());
    waitForRest();
    EXPECT_EQ(window.focused(), u""_s);
}

TEST(KeyFrameCardKeyboardTest, TheButtonThatLeavesAPictureOutIsPassedOver) {
    QmlWindow window(R"(Column {
        Button { objectName: "save"; text: "Save" }
        ListView {
            width: 400
            height: 120
            model: 1
            delegate: KeyFrameCard {
                row: ({ description: "Step 1", source: noPicture.source, isRemoved: false })
                canRemove: true
            }
        }
        Picture { id: noPicture; width: 1; height: 300 }
        Button { text: "Far Away" }
    })");
    QQuickItem* const save = window.find(u"save"_s);
    new KeyboardPlace(*save->window());
    save->forceActiveFocus(Qt::TabFocusReason);
    window.press(Qt::Key_Shift);  // by keyboard
    save->setVisible(false);
    waitUntil([&] { return window.focused() == u"Far Away"; });
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
