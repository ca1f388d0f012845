#include "Capture/Context/ActivityContextCollector.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/OutputFile.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Support/CaptureContext.h"
#include "Support/FormWindow.h"
#include "Support/RunAsync.h"

#include <QThread>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class ActivityContextCollectorTest : public testing::Test {
  protected:
    /// Takes one look at what is in front.
    void look() {
        runAsync(collector.start(recording));
        runAsync(collector.stop());
    }
    /// A program that has just started, or a desktop, needs a while until it answers.
    void waitUntilReadable(const Program& program) {
        AccessibilitySnapshotReader reader(clock, *applications, AccessibilityReadPolicy::current,
                                           std::make_shared<QuestionTime>(clock));
        waitUntil([&] { return runAsync(reader.readFocusedWindow(program.pid())).index() == 0; });
    }
    void setTitle(quint32 window, const QString& title) const {
        run(u"xprop"_s, {u"-id"_s, QString::number(window), u"-f"_s, u"_NET_WM_NAME"_s, u"8u"_s, u"-set"_s,
                         u"_NET_WM_NAME"_s, title});
        waitUntil([&] { return applications->window(window)->title == title; });
    }
    std::vector<SessionEvent> events(const QString& type) const {
        std::vector<SessionEvent> found = recording.recorder->snapshot();
        std::erase_if(found, [&](const SessionEvent& event) { return event.type != type; });
        return found;
    }

    const TemporaryFolder folder;
    SystemClock clock;
    const CaptureSessionContext recording = beginningNow(folder.path(), clock);
    const std::shared_ptr<const RunningApplications> applications = std::make_shared<RunningApplications>();
    std::vector<QString> keyframeReasons;
    std::vector<quint32> leftWindows;
    std::set<quint32> typedIn;
    const ClickedElement field{u"entry"_s, u"Name"_s};
    std::vector<SentinelObservation> observations;
    ActivityContextCollector collector{
        clock,
        applications,
        std::make_shared<QuestionTime>(clock),
        [this](QString reason) -> Async<std::vector<QString>> {
            keyframeReasons.push_back(reason);
            co_return std::vector{u"frame"_s};
        },
        [this](quint32 window) -> Async<std::vector<QString>> {
            leftWindows.push_back(window);
            co_return std::vector{u"last look"_s};
        },
        [this](quint32 window) -> Async<std::optional<ClickedElement>> {
            co_return typedIn.erase(window) > 0 ? std::optional(field) : std::nullopt;
        },
        [this](SentinelObservation observation) { observations.push_back(std::move(observation)); }};
};

TEST_F(ActivityContextCollectorTest, NotesEveryChangeOnceAndNothingOfPasswordManagers) {
    const Terminal letter(*applications, u"letter"_s);
    waitUntilReadable(letter);
    look();
    AsyncScope others;
    others.start(collector.lookNow());
    runAsync(collector.lookNow());
    ASSERT_EQ(collector.snapshots().size(), 1u) << "nothing had changed";
    const ContextSnapshot first = collector.snapshots().front();
    EXPECT_EQ(first.id, u"context-1");
    EXPECT_EQ(first.applicationName, u"XTerm");
    EXPECT_EQ(first.bundleIdentifier, u"debian-xterm");
    EXPECT_EQ(first.windowTitle, u"letter");
    const QRect frame = letter.window().frame;
    EXPECT_EQ(first.windowFrame, (ScreenRect{double(frame.x()), double(frame.y()), double(frame.width()),
                                             double(frame.height()), Displays().all().front().id}));
    EXPECT_THAT(keyframeReasons, ElementsAre(u"window.changed"_s));
    const auto noted = events(u"context.snapshot"_s);
    ASSERT_EQ(noted.size(), 1u);
    EXPECT_EQ(noted[0].contextRef, first.id);
    EXPECT_THAT(noted[0].assetRefs, ElementsAre(u"frame"_s));
    EXPECT_EQ(valueIn(noted[0].payload, u"accessibilityStatus"_s), JSONValue(u"ok"_s));
    EXPECT_EQ(collector.latestSnapshot(letter.pid()), first);

    {
        const Terminal passwords(*applications, u"passwords"_s, {u"-class"_s, u"KeePassXC"_s});
        waitUntil([&] { return passwords.isFrontmost(); });
        look();
        EXPECT_FALSE(collector.latestSnapshot(passwords.pid()));
        EXPECT_FALSE(collector.latestSnapshot(letter.pid()));
        EXPECT_FALSE(collector.latestSnapshotMatchingFrontmostProcess());
    }
    waitUntil([&] { return letter.isFrontmost(); });
    look();
    ASSERT_EQ(collector.snapshots().size(), 2u) << "the same window again, but after a gap";
    EXPECT_EQ(collector.snapshots().back().windowTitle, u"letter");
    EXPECT_EQ(collector.latestSnapshotMatchingFrontmostProcess()->id, u"context-2");
}

TEST_F(ActivityContextCollectorTest, NotesNoSecretOfAnAddressThatABrowserShowsAsTitle) {
    const Terminal browser(*applications, u"a.example/done?lang=en&access_token=hunter2 - Browser"_s);
    waitUntilReadable(browser);
    look();
    ASSERT_EQ(collector.snapshots().size(), 1u);
    EXPECT_EQ(collector.snapshots()[0].windowTitle, u"a.example/done?lang=en[…] - Browser");
}

TEST_F(ActivityContextCollectorTest, KeepsTheLastLookAtAWindowThatIsLeft) {
    std::optional<Terminal> table(std::in_place, *applications, u"table"_s);
    std::optional<Terminal> form(std::in_place, *applications, u"form"_s);
    waitUntilReadable(*form);
    look();
    look();
    const quint32 filledIn = form->window().id;
    setTitle(filledIn, u"*form"_s);
    look();
    EXPECT_THAT(leftWindows, IsEmpty());
    form.reset();
    waitUntil([&] { return table->isFrontmost(); });
    look();
    EXPECT_THAT(leftWindows, ElementsAre(filledIn));
    const auto left = events(u"window.left"_s);
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].contextRef, u"context-2");
    EXPECT_EQ(valueIn(left[0].payload, u"contextRefs"_s), JSONValue(JSONValue::Array{u"context-1"_s, u"context-2"_s}));
    EXPECT_THAT(left[0].assetRefs, ElementsAre(u"last look"_s));

    std::optional<Terminal> next(std::in_place, *applications, u"next"_s);
    waitUntilReadable(*next);
    look();
    EXPECT_EQ(valueIn(events(u"window.left"_s).back().payload, u"contextRefs"_s),
              JSONValue(JSONValue::Array{u"context-3"_s}));

    table.reset();
    next.reset();
    waitUntil([&] { return !applications->frontmostWindow(); });
    runAsync(collector.lookNow());
    EXPECT_THAT(leftWindows, SizeIs(3)) << "the next program's window may get the same number";
    look();
    EXPECT_THAT(leftWindows, SizeIs(3));
}

TEST_F(ActivityContextCollectorTest, KnowsTheWindowThatTheUserHasJustLeft) {
    const Terminal letter(*applications, u"letter"_s);
    const Terminal table(*applications, u"table"_s);
    waitUntilReadable(table);
    look();
    const quint32 left = letter.window().id;
    EXPECT_FALSE(collector.latestSnapshotOf(left));
    runAsync(collector.lookAt(left));
    EXPECT_EQ(collector.latestSnapshotOf(left).value().windowTitle, u"letter");
    auto look = collector.lookAt(left);
    run(u"xdotool"_s, {u"set_window"_s, u"--name"_s, u"next letter"_s, QString::number(left)});
    runAsync(std::move(look));
    EXPECT_EQ(collector.latestSnapshotOf(left).value().windowTitle, u"letter") << "as it was when it was asked for";
    runAsync(collector.lookAt(left));
    EXPECT_EQ(collector.latestSnapshotOf(left).value().windowTitle, u"next letter");
    EXPECT_FALSE(collector.latestSnapshotMatchingFrontmostProcess()) << "another window is in front";
    runAsync(collector.lookNow());
    EXPECT_EQ(collector.latestSnapshotMatchingFrontmostProcess().value().windowTitle, u"table");
}

TEST_F(ActivityContextCollectorTest, PassesOverAWindowThatTheUserLeavesWhileItIsRead) {
    const Terminal letter(*applications, u"letter"_s);
    const FormWindow form(*applications);
    waitUntilReadable(form.program);
    look();
    waitUntil([&] {  // a busy computer may give up reading before anything else happens
        letter.bringToFront();
        look();
        const std::size_t before = collector.snapshots().size();
        form.program.bringToFront();
        form.program.hang();
        AsyncScope looking;
        looking.start(collector.lookNow());
        runPendingEvents();
        // No event is taken in meanwhile, so that the answer has to wait.
        run(u"xdotool"_s, {u"windowactivate"_s, QString::number(letter.window().id)});
        while (!letter.isFrontmost()) QThread::msleep(5);
        form.program.resume();
        runAsync(looking.finished());
        return collector.snapshots().size() == before;
    });
    EXPECT_EQ(collector.latestSnapshotMatchingFrontmostProcess().value().windowTitle, u"letter");
}

TEST_F(ActivityContextCollectorTest, TellsWhatWasTypedInAWindowThatIsLeft) {
    const Terminal table(*applications, u"table"_s);
    std::optional<Terminal> form(std::in_place, *applications, u"form"_s);
    waitUntilReadable(*form);
    look();
    typedIn = {form->window().id};
    look();
    form.reset();
    waitUntil([&] { return table.isFrontmost(); });
    look();
    const auto typed = events(SemanticAction::eventType);
    ASSERT_THAT(typed, SizeIs(1)) << "told once, at the end of a recording or when the window is left";
    const SemanticAction action = SemanticAction::of(typed[0]).value();
    EXPECT_EQ(action.kind, u"keyboard-input");
    EXPECT_EQ(action.attributes, field.attributes());
    EXPECT_EQ(typed[0].contextRef, u"context-1");
    EXPECT_THAT(typed[0].assetRefs, ElementsAre(u"last look"_s));
}

TEST_F(ActivityContextCollectorTest, TellsWhichDocumentWasOpenedAndUnderWhichNameOneWasSaved) {
    const Program editor(*applications, u"editor"_s, u"/usr/lib/qt6/bin/qml"_s, {folder.write("editor.qml", R"(
import QtQuick

Window {
    title: "editor"
    visible: true
    Window { title: "dialog"; visible: true }
}
)")});
    waitUntilReadable(editor);
    const quint32 window = editor.window().id;
    const auto bringToFront = [&](quint32 one) {
        run(u"xdotool"_s, {u"windowactivate"_s, QString::number(one)});
        waitUntil([&] { return applications->frontmostWindow().value_or(DesktopWindow()).id == one; });
        look();
    };
    const auto useDialog = [&](const std::function<void()>& work) {
        const auto windows = applications->windows();
        bringToFront(std::ranges::find(windows, u"dialog"_s, &DesktopWindow::title)->id);
        work();
        bringToFront(window);
    };
    bringToFront(window);
    const auto show = [&](const QString& title) {
        setTitle(window, title);
        look();
    };
    folder.write(u"Third letter.txt");
    const QString letter = folder.write(u"Letter.txt");
    const QString other = folder.write(u"Other letter.txt");
    show(letter);
    useDialog([&] { folder.write(u"Other letter.txt", "more"); });
    show(other);
    EXPECT_THAT(events(SemanticAction::eventType), testing::IsEmpty()) << "another program writes to what was opened";
    Files::write(other, "saved");
    show(letter);
    show(other);
    EXPECT_THAT(events(SemanticAction::eventType), testing::IsEmpty()) << "the user only went to another tab and back";
    useDialog([] {});
    const QString third = folder.path(u"Third letter.txt");
    show(third);
    const auto opened = events(SemanticAction::eventType);
    ASSERT_EQ(opened.size(), 1u);
    EXPECT_EQ(SemanticAction::of(opened[0]).value().kind, u"opened");
    useDialog([&] { folder.write(u"Answer.txt"); });
    show(folder.path(u"Answer.txt"));
    show(u"Working"_s);
    show(folder.path(u"Answer.txt"));
    const auto saved = events(SemanticAction::eventType);
    ASSERT_EQ(saved.size(), 2u);
    const auto action = SemanticAction::of(saved[1]).value();
    EXPECT_EQ(action.kind, u"saved-as");
    EXPECT_EQ(valueIn(action.attributes, u"elementName"_s), JSONValue(u"Answer.txt"_s));
}

/// Once a viewer is closed, the next one's window often gets the same number.
TEST_F(ActivityContextCollectorTest, TellsOfEachDocumentThatIsOpenedOneAfterAnother) {
    const QStringList letters{folder.write(u"First.txt"), folder.write(u"Second.txt"), folder.write(u"Third.txt")};
    const Terminal files(*applications, u"files"_s);
    waitUntilReadable(files);
    runAsync(collector.start(recording));
    for (const QString& letter : letters) {
        const Terminal viewer(*applications, u"viewer"_s);
        setTitle(viewer.window().id, letter);
        waitUntil([&] {
            runAsync(collector.lookNow());
            return collector.snapshots().back().documentPath == letter;
        });
    }
    runAsync(collector.stop());
    std::vector<JSONValue> opened;
    for (const SessionEvent& event : events(SemanticAction::eventType)) {
        opened.push_back(valueIn(SemanticAction::of(event).value().attributes, u"elementName"_s));
    }
    EXPECT_THAT(opened, ElementsAre(JSONValue(u"First.txt"_s), JSONValue(u"Second.txt"_s), JSONValue(u"Third.txt"_s)));
}

/// Office programs name the part of the suite, such as the one for tables, only after their window has come up.
TEST_F(ActivityContextCollectorTest, GivesNewWindowsTimeToSayWhoseTheyAre) {
    const Terminal letter(*applications, u"letter"_s);
    waitUntilReadable(letter);
    look();
    std::optional<Program> unknown(std::in_place, *applications, u"unknown"_s, u"/usr/lib/qt6/bin/qml"_s,
                                   QStringList{folder.write("unknown.qml", R"(
import QtQuick

Window { title: "unknown"; visible: true }
)")});
    const DesktopWindow window = unknown->window();
    const auto shown = [&] { return collector.snapshots().back().windowTitle; };
    runAsync(collector.lookNow());
    EXPECT_EQ(shown(), u"letter");
    runAsync(collector.lookAt(window.id));
    EXPECT_EQ(shown(), u"unknown") << "somebody works there";

    unknown.reset();
    EXPECT_EQ(collector.lastSnapshotOf(window.id, window.processIdentifier).value().windowTitle, u"unknown");
    EXPECT_EQ(collector.lastSnapshotOf(window.id, letter.pid()), std::nullopt) << "it has got another's number";
}

TEST_F(ActivityContextCollectorTest, TellsWhichClickClosesAWindow) {
    enum class Closed { never, later, atOnce };
    runAsync(collector.start(recording));
    const auto isTold = [&](const std::function<QPoint(const DesktopWindow&)>& place, Closed closed) {
        std::optional<Terminal> letter(std::in_place, *applications, u"letter"_s);
        waitUntilReadable(*letter);
        runAsync(collector.lookNow());
        const DesktopWindow window = letter->window();
        if (closed == Closed::atOnce) {
            letter.reset();
            waitUntil([&] { return !applications->window(window.id); });
        }
        bool isTold = false;
        AsyncScope look;
        look.start([&]() -> Async<> {
            isTold = co_await collector.closesWindow(
                {.time = clock.monotonic(), .location = place(window), .windowID = window.id});
        });
        runPendingEvents();
        if (closed == Closed::later) letter.reset();
        runAsync(look.finished());
        return isTold;
    };
    const auto titleBar = [](const DesktopWindow& window) { return window.frame.topLeft() + QPoint(60, 4); };
    EXPECT_TRUE(isTold(titleBar, Closed::later));
    EXPECT_TRUE(isTold(titleBar, Closed::atOnce)) << "as by a touchpad";
    EXPECT_FALSE(isTold(titleBar, Closed::never));
    EXPECT_FALSE(isTold([](const DesktopWindow& window) { return window.frame.center(); }, Closed::later))
        << "it may have done more, as a button of a dialog does";
}

/// A browser that runs already shows it in another tab.
TEST_F(ActivityContextCollectorTest, TellsOfADocumentThatAnotherProgramHasOpened) {
    const QString first = folder.write(u"First.txt");
    const QString second = folder.write(u"Second.txt");
    const QString saved = folder.write(u"Saved.txt");
    for (const QString& file : {first, second}) Files::setModificationDate(file, clock.now() - std::chrono::hours(1));
    const Terminal browser(*applications, u"browser"_s);
    waitUntilReadable(browser);
    const quint32 window = browser.window().id;
    const auto openings = [&](const QString& shown) {
        setTitle(window, shown);
        waitUntil([&] {
            runAsync(collector.lookNow());
            return collector.snapshots().back().windowTitle == shown;
        });
        return events(SemanticAction::eventType).size();
    };
    const auto tellDesktop = [&](const QString& file) {
        const QString time = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
        const QString list = u"<xbel><bookmark href=\"file://%1\" modified=\"%2\"/></xbel>"_s.arg(file, time);
        Files::write(qEnvironmentVariable("XDG_DATA_HOME") + u"/recently-used.xbel"_s, list.toUtf8());
    };
    tellDesktop(second);
    runAsync(collector.start(recording));
    EXPECT_EQ(openings(first), 0) << "the user only went to another tab";
    EXPECT_EQ(openings(second), 0) << "it was opened before the recording";
    tellDesktop(first);
    EXPECT_EQ(openings(first), 1);
    EXPECT_EQ(openings(second), 1);
    EXPECT_EQ(openings(first), 1) << "another tab, and back";
    tellDesktop(saved);
    EXPECT_EQ(openings(saved), 1) << "programs tell of what they save as well";
    runAsync(collector.stop());
}

TEST_F(ActivityContextCollectorTest, ReportsAWindowThatCanNotBeReadOnce) {
    const FormWindow form(*applications);
    for (int times = 1; times <= 2; ++times) {
        waitUntil([&] {  // a busy computer may be too slow at first
            look();
            const auto noted = events(u"context.snapshot"_s);
            return !noted.empty() && valueIn(noted.back().payload, u"accessibilityStatus"_s) == JSONValue(u"ok"_s);
        });
        const std::size_t before = events(u"evidence.gap"_s).size();
        observations.clear();
        form.program.hang();
        look();
        look();
        form.program.resume();

        const auto gaps = events(u"evidence.gap"_s);
        ASSERT_EQ(gaps.size(), before + 1);
        ASSERT_EQ(observations.size(), 1u);
        const SessionEvent noted = events(u"context.snapshot"_s).back();
        EXPECT_EQ(valueIn(noted.payload, u"accessibilityStatus"_s), JSONValue(u"timeout"_s));
        EXPECT_EQ(gaps.back().source, CaptureChannel::accessibility);
        EXPECT_EQ(gaps.back().contextRef, noted.contextRef);
        EXPECT_EQ(valueIn(gaps.back().payload, u"affectedEventRefs"_s),
                  JSONValue(JSONValue::Array{uuidText(noted.id)}));
        EXPECT_EQ(observations.back().trigger, u"weak.accessibility-gap");
        EXPECT_EQ(collector.snapshots().back().windowTitle, u"Order form") << "the desktop knows it";
    }
}

TEST_F(ActivityContextCollectorTest, FollowsTheUserUntilItIsStopped) {
    runAsync(collector.start(recording));
    EXPECT_TRUE(collector.snapshots().empty()) << "no window is open";
    const Terminal letter(*applications, u"letter"_s);
    waitUntil([&] { return !collector.snapshots().empty() && collector.snapshots().back().windowTitle == u"letter"; });
    runAsync(collector.stop());
    EXPECT_EQ(events(u"context.snapshot"_s).size(), collector.snapshots().size()) << "every snapshot has its event";
}
