#include "Capture/Accessibility/FilledFields.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::IsEmpty;
using testing::SizeIs;

class FilledFieldsTest : public testing::Test {
  protected:
    FilledFieldsTest() {
        fields->start([this](const KeyboardChoice& choice) { choices.push_back(choice); });
    }

    void press(const QString& key) { run(u"xdotool"_s, {u"key"_s, key}); }
    void pressTab() {
        fields->note({.kind = ObservedInputKind::keyDown, .time = clock.monotonic(), .key = ObservedKey::tab});
        press(u"Tab"_s);
    }
    std::optional<ClickedElement> typedNow(bool isSpaceBar = false) {
        return fields->fieldOf({clock.monotonic(), isSpaceBar}, form.window().id);
    }
    /// Goes on with Tab until something there is told in this way.
    bool find(const ClickedElement& element, bool isSpaceBar = false) {
        for (int field = 0; field < 20; ++field) {
            pressTab();
            for (int look = 0; look < 20; ++look) {
                runAsync(clock.sleep(25ms));
                if (typedNow(isSpaceBar) == element) return true;
            }
        }
        return false;
    }

    const ClickedElement customer{u"text"_s, u"Customer"_s};
    const TemporaryFolder folder;
    SystemClock clock;
    const std::shared_ptr<const RunningApplications> applications = std::make_shared<RunningApplications>();
    const std::shared_ptr<FilledFields> fields = FilledFields::ofDesktop(clock, applications);
    std::vector<KeyboardChoice> choices;
    const Program form{*applications, u"Order form"_s, u"/usr/lib/qt6/bin/qml"_s, {folder.write("form.qml", R"(
import QtQuick
import QtQuick.Controls

ApplicationWindow {
    title: "Order form"
    visible: true
    Column {
        TextField { text: "secret name"; placeholderText: "Customer" }
        TextField { text: "secret word"; echoMode: TextInput.Password; Accessible.name: "Code" }
        CheckBox { text: "Newsletter" }
        Button { text: "Send" }
    }
}
)")}};
};

TEST_F(FilledFieldsTest, AreToldByTheirLabels) {
    EXPECT_TRUE(find({u"push button"_s, u"Send"_s}, true));
    EXPECT_EQ(typedNow(), ClickedElement()) << "letters do nothing to a button";
    EXPECT_TRUE(find(customer));
    pressTab();
    runAsync(clock.sleep(500ms));
    EXPECT_EQ(typedNow(), ClickedElement()) << "a password";
}

TEST_F(FilledFieldsTest, HaveNoNameWhileTheirProgramMayNotHaveFollowed) {
    ASSERT_TRUE(find(customer));
    fields->note({.kind = ObservedInputKind::keyDown, .time = clock.monotonic(), .key = ObservedKey::returnKey});
    EXPECT_EQ(typedNow(), ClickedElement());
    runAsync(clock.sleep(1100ms));
    EXPECT_EQ(typedNow(), customer) << "it would have told of another one by now";
    form.hang();
    pressTab();
    runAsync(clock.sleep(1100ms));
    EXPECT_EQ(typedNow(), ClickedElement());
    form.resume();
}

TEST_F(FilledFieldsTest, AreChosenByKeyboardWhenTheUserHasGoneOn) {
    const auto reach = [&] {  // where text would be none
        for (int field = 0; field < 20 && typedNow(); ++field) {
            pressTab();
            runAsync(clock.sleep(300ms));
        }
    };
    reach();
    press(u"space"_s);
    runAsync(clock.sleep(300ms));
    EXPECT_THAT(choices, IsEmpty());
    pressTab();
    waitUntil([&] { return !choices.empty(); });
    EXPECT_EQ(choices[0].window, form.window().id);
    EXPECT_THAT(choices[0].elements, testing::ElementsAre(ClickedElement{u"check box"_s, u"Newsletter"_s}));

    reach();
    press(u"space"_s);
    press(u"space"_s);
    runAsync(clock.sleep(300ms));
    runAsync(fields->stop());
    EXPECT_THAT(choices, SizeIs(1)) << "it is as it was";
}
