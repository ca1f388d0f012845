#include "Support/QmlWindow.h"

using namespace Qt::StringLiterals;

TEST(TextMenu, HasTheKeyboardAsLongAsItIsOpenHoweverItWasOpened) {
    QmlWindow window(R"(Column {
        spacing: 300
        TextField { objectName: "line" }
        TextArea { objectName: "text" }
    })");
    for (const auto& name : {u"line"_s, u"text"_s}) {
        QQuickItem* const field = window.find(name);
        const auto openings = std::to_array<std::function<void()>>({
            [&] { window.click(field->mapToScene({5, 5}), Qt::RightButton); },
            [&] { window.press(Qt::Key_Menu); },
            [&] { window.press(Qt::Key_F10, Qt::ShiftModifier); },
        });
        for (const auto& open : openings) {
            field->setProperty("text", u"a"_s);
            open();
            window.type(u"b"_s);
            waitUntil([&] {
                window.press(Qt::Key_Down);
                return window.focused() == u"Select All";
            });
            window.press(Qt::Key_Escape);
            EXPECT_TRUE(field->hasActiveFocus());
            window.type(u"c"_s);
            EXPECT_THAT(field->property("text").toString(), testing::AnyOf(u"ac"_s, u"ca"_s)) << name.toStdString();
        }
    }
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
