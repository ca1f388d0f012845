#include "Platform/Linux/X11/X11Connection.h"
#include "Support/Copier.h"
#include "Support/QmlWindow.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// A program that copies, and counts the questions that it leaves unanswered. Whoever asks one may wait for long.
class SilentProgram {
  public:
    SilentProgram() {
        x_.check(xcb_create_window_checked(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), 0, 0, 1, 1, 0,
                                           XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0, nullptr));
    }
    void copy() {
        for (const xcb_atom_t selection : {x_.atom("CLIPBOARD"), xcb_atom_t{XCB_ATOM_PRIMARY}})
            x_.check(xcb_set_selection_owner_checked(x_, window_, selection, XCB_CURRENT_TIME));
    }
    int questions() {
        x_.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x_));
        while (const auto event = x_.pollForEvent()) questions_ += eventType(*event) == XCB_SELECTION_REQUEST;
        return questions_;
    }

  private:
    X11Connection x_;
    xcb_window_t window_ = xcb_generate_id(x_);
    int questions_ = 0;
};

class Pasting : public testing::Test {
  protected:
    QString paste(const char* field) {
        QGuiApplication::sync();  // a real key comes after the news of what was copied
        QQuickItem* const item = window.find(QString::fromLatin1(field));
        item->setProperty("text", QString());
        item->forceActiveFocus();
        window.press(Qt::Key_V, Qt::ControlModifier);
        return item->property("text").toString();
    }

    QString pasteByMenu(const char* field) {
        QQuickItem* const item = window.find(QString::fromLatin1(field));
        item->setProperty("text", QString());
        window.click(item->mapToScene({5, 5}), Qt::RightButton);
        waitUntil([&] {
            window.press(Qt::Key_Down);
            return window.focused() == u"Paste";
        });
        window.press(Qt::Key_Return);
        return item->property("text").toString();
    }

    QmlWindow window{R"(Column {
        TextField { objectName: "line" }
        TextField {}
        TextArea { objectName: "text" }
        TextArea { objectName: "locked"; readOnly: true }
    })"};
};

}  // namespace

TEST_F(Pasting, AProgramThatDoesNotAnswerStopsNoWindow) {
    SilentProgram program;
    for (int i = 0; i < 1000; ++i) program.copy();
    QGuiApplication::sync();
    runPendingEvents();
    EXPECT_EQ(program.questions(), 0) << "nobody pastes";

    QQuickItem* const field = window.find(u"locked"_s);
    for (const bool isLocked : {false, true, false}) field->setProperty("readOnly", isLocked);
    EXPECT_EQ(paste("line"), QString());
    EXPECT_EQ(paste("text"), QString());
    EXPECT_EQ(program.questions(), 1) << "and no more while it owes the answer";
    for (const char* name : {"line", "text"}) {
        QQuickItem* const item = window.find(QString::fromLatin1(name));
        item->setProperty("text", u"kept"_s);
        item->forceActiveFocus();
        window.press(Qt::Key_A, Qt::ControlModifier);
        window.press(Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(item->property("text"), u"kept"_s);
    }
}

TEST_F(Pasting, GivesWhatWasCopiedLast) {
    for (const QString& text : {u"one"_s, u"two"_s}) {
        std::optional<SilentProgram> before(std::in_place);
        before->copy();
        EXPECT_EQ(paste("line"), QString());
        before.reset();
        const Copier program({u"text/plain"_s, text});
        EXPECT_EQ(paste("line"), text);
        EXPECT_EQ(paste("text"), text);
        EXPECT_EQ(pasteByMenu("line"), text);
    }

    const Copier program({u"text/plain"_s, u"three"_s});
    program.hang();
    EXPECT_EQ(paste("line"), QString());
    program.goOn();
    waitUntil([&] { return paste("line") == u"three"; });

    window.find(u"line"_s)->setProperty("text", u"four"_s);
    window.press(Qt::Key_A, Qt::ControlModifier);
    window.press(Qt::Key_C, Qt::ControlModifier);
    auto quickest = std::chrono::nanoseconds::max();
    for (int i = 0; i < 5; ++i) {
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(paste("text"), u"four"_s) << "copied here";
        quickest = std::min(quickest, std::chrono::steady_clock::now() - start);
    }
    EXPECT_LT(quickest, 1s) << "waits for an answer that only this thread could give";
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    Style::use();
    return RUN_ALL_TESTS();
}
