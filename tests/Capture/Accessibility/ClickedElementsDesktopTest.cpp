#include "Capture/Accessibility/AccessibilitySnapshotReader.h"
#include "Capture/Accessibility/ClickedElements.h"
#include "Core/Files/OutputFile.h"
#include "Support/DescribedTable.h"
#include "Support/FakeClock.h"
#include "Support/FormWindow.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"

#include <QDeadlineTimer>
#include <QDir>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Makes a file manager of what describes windows. Installed before anybody has looked for programs.
const struct FileManager {
    FileManager() {
        const QString programs = qEnvironmentVariable("XDG_DATA_HOME") + u"/applications"_s;
        QDir().mkpath(programs);
        Files::write(programs + u"/files.desktop"_s,
                     "[Desktop Entry]\nType=Application\nName=Files\nMimeType=inode/directory;\n"
                     "Categories=FileManager;\nExec=/usr/bin/python3\n");
    }
} fileManager;

/// The button of the mouse, as long as the user holds it down.
class PressedMouse {
  public:
    PressedMouse() { run(u"xdotool"_s, {u"mousedown"_s, u"1"_s}); }
    ~PressedMouse() { run(u"xdotool"_s, {u"mouseup"_s, u"1"_s}); }
};

class ClickedElementsTest : public testing::Test {
  protected:
    ClickedElementsTest() { elements->start(); }

    std::shared_ptr<ClickedElements> watchedBy(Clock& time) const {
        return ClickedElements::ofDesktop(time, applications, std::make_shared<QuestionTime>(time), [] { return 0ns; });
    }
    ClickedElement click(const Program& program, QPoint place, std::chrono::nanoseconds ago = {}) {
        const PressedMouse button;
        return clickReleasedAtOnce(program, place, ago);
    }
    ClickedElement clickReleasedAtOnce(const Program& program, QPoint place, std::chrono::nanoseconds ago = {}) {
        return runAsync(elements->at({.kind = ObservedInputKind::pointerDown,
                                      .time = clock.monotonic() - ago,
                                      .location = place,
                                      .topLevelID = program.window().topLevelID}));
    }
    /// A program that has just started, or a busy computer, needs more than one try.
    ClickedElement clickUntilTold(FormWindow::Row row) {
        ClickedElement element;
        waitUntil([&] {
            element = click(form->program, form->placeOf(row));
            return element.role.has_value();
        });
        return element;
    }

    SystemClock clock;
    const std::shared_ptr<const RunningApplications> applications = std::make_shared<RunningApplications>();
    std::optional<FormWindow> form{std::in_place, *applications};
    const std::shared_ptr<ClickedElements> elements = watchedBy(clock);
};

TEST_F(ClickedElementsTest, AreToldByTheirLabelsAndNeverByTheirContent) {
    EXPECT_EQ(clickUntilTold(FormWindow::button), (ClickedElement{u"push button"_s, u"Send"_s}));
    for (const auto row : {FormWindow::text, FormWindow::field, FormWindow::password}) {
        EXPECT_FALSE(clickUntilTold(row).name.value_or(QString()).contains(u"secret")) << row;
    }
}

TEST_F(ClickedElementsTest, AreKnownWhenTheClickClosesTheirWindow) {
    ClickedElement element;
    // On a busy computer it takes longer until the program has told what lies under the resting pointer.
    const QDeadlineTimer end(60s);
    for (auto rest = 200ms; !element.role && !end.hasExpired(); rest = std::min(rest * 2, 3000ms)) {
        form.emplace(*applications);
        const QPoint button = form->placeOf(FormWindow::button);
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(button.x()), QString::number(button.y())});
        runAsync(clock.sleep(rest));
        const ObservedInputEvent press{.kind = ObservedInputKind::pointerDown,
                                       .time = clock.monotonic(),
                                       .location = button + QPoint(1, 0),
                                       .topLevelID = form->program.window().topLevelID};
        form.reset();
        element = runAsync(elements->at(press));
    }
    EXPECT_EQ(element, (ClickedElement{u"push button"_s, u"Send"_s}));
}

TEST_F(ClickedElementsTest, AreKnownRightAfterTheClickBefore) {
    FakeClock time;
    const auto watching = watchedBy(time);
    watching->start();
    const auto clickAfter = [&](std::chrono::milliseconds rest, FormWindow::Row row) {
        const QPoint place = form->placeOf(row);
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(place.x()), QString::number(place.y())});
        time.advance(rest);
        const PressedMouse button;
        // Without a window, as when that has closed, so that nobody can be asked any more.
        return runAsync(
            watching->at({.kind = ObservedInputKind::pointerDown, .time = time.monotonic(), .location = place}));
    };
    ClickedElement element;
    waitUntil([&] {
        clickAfter(1s, FormWindow::field);
        time.advance(125ms);
        element = clickAfter(30ms, FormWindow::button);
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"push button"_s, u"Send"_s}));
}

TEST_F(ClickedElementsTest, AreAskedForAgainOnlyWhenSomethingHasHappened) {
    const QPoint button = form->placeOf(FormWindow::button);
    FakeClock time;
    const auto watching = watchedBy(time);
    watching->start();
    const auto clickLater = [&](const QString& newTitle) {
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(button.x()), QString::number(button.y())});
        time.advance(1s);
        runAsync(clock.sleep(250ms));  // until the program has told
        form->program.hang();
        const DesktopWindow window = form->program.window();
        run(u"xdotool"_s, {u"set_window"_s, u"--name"_s, newTitle, QString::number(window.id)});
        time.advance(10s);
        const PressedMouse held;
        const auto element = runAsync(
            watching->at({.kind = ObservedInputKind::pointerDown, .time = time.monotonic(), .location = button}));
        form->program.resume();
        return element;
    };
    const QString title = form->program.window().title.asWritten();
    ClickedElement element;
    waitUntil([&] {
        element = clickLater(title);
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"push button"_s, u"Send"_s}));
    EXPECT_EQ(clickLater(u"another page"_s), ClickedElement());
}

TEST_F(ClickedElementsTest, AreKnownThoughThePointerCameAcrossWhatTakesLongToTell) {
    const QJsonArray everywhere{0, 0, 4000, 4000};
    const DescribedWindow page(  // with nothing in it, as browsers describe one that they have not looked at yet
        {{u"root"_s, QJsonObject{{u"children"_s, QJsonArray{u"window"_s}}, {u"shown"_s, u"page"_s}}},
         {u"window"_s, QJsonObject{{u"role"_s, 23}, {u"frame"_s, everywhere}}}});
    std::optional<DesktopWindow> shown;
    waitUntil([&] {
        shown = applications->frontmostWindow();
        return shown && shown->title.asWritten() == u"page";
    });
    run(u"xdotool"_s, {u"windowmove"_s, QString::number(shown->id), u"0"_s, u"0"_s});
    FakeClock time;
    const auto watching = watchedBy(time);
    watching->start();
    const auto restOn = [&](QPoint place) {
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(place.x()), QString::number(place.y())});
        for (int look = 0; look < 3; ++look) {
            time.advance(125ms);
            runPendingEvents();
        }
    };
    ClickedElement element;
    waitUntil([&] {
        restOn(QPoint(30, 40));
        const QPoint button = form->placeOf(FormWindow::button);
        restOn(button);
        runAsync(clock.sleep(250ms));  // the page takes longer
        element = runAsync(
            watching->at({.kind = ObservedInputKind::pointerDown, .time = time.monotonic(), .location = button}));
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"push button"_s, u"Send"_s}));
}

/// For a while, Chromium goes on telling of the button.
TEST_F(ClickedElementsTest, AreNotTheButtonBelowTheMenuThatItHasJustOpened) {
    constexpr int button = 43, menuItem = 35;
    const auto clickedTwice = [&](int role) {
        const QJsonArray everywhere{0, 0, 4000, 4000};
        const DescribedWindow page(
            {{u"root"_s,
              QJsonObject{
                  {u"toolkit"_s, u"Chromium"_s}, {u"children"_s, QJsonArray{u"window"_s}}, {u"shown"_s, u"page"_s}}},
             {u"window"_s,
              QJsonObject{{u"role"_s, 23}, {u"name"_s, u"page"_s}, {u"frame"_s, everywhere}, {u"inside"_s, u"told"_s}}},
             {u"told"_s, QJsonObject{{u"role"_s, role}, {u"name"_s, u"More"_s}, {u"frame"_s, everywhere}}}});
        std::optional<DesktopWindow> shown;
        waitUntil([&] {
            shown = applications->frontmostWindow();
            return shown && shown->title.asWritten() == u"page";
        });
        FakeClock time;
        const auto watching = watchedBy(time);
        watching->start();
        const auto clickAfter = [&](std::chrono::milliseconds rest, QPoint place) {
            run(u"xdotool"_s, {u"mousemove"_s, QString::number(place.x()), QString::number(place.y())});
            time.advance(rest);
            const PressedMouse held;
            return runAsync(watching->at(
                                {.kind = ObservedInputKind::pointerDown, .time = time.monotonic(), .location = place}))
                .name;
        };
        const QPoint place = shown->frame.center();
        std::pair<std::optional<QString>, std::optional<QString>> names;
        waitUntil([&] {
            names.first = clickAfter(1s, place);
            time.advance(125ms);
            names.second = clickAfter(30ms, place + QPoint(9, 0));
            return names.first.has_value();
        });
        return names;
    };
    EXPECT_EQ(clickedTwice(button), std::pair(std::optional(u"More"_s), std::optional<QString>()));
    EXPECT_EQ(clickedTwice(menuItem), std::pair(std::optional(u"More"_s), std::optional(u"More"_s)));
}

/// Chromium tells by itself what a click has done.
TEST_F(ClickedElementsTest, AreTheBoxThatIsSwitchedByItsLabelAndMayHaveOpenedAList) {
    constexpr int label = 29, checkBox = 7, listBox = 98;
    const QJsonArray focused{u"StateChanged"_s, u"focused"_s, u"box"_s};
    const QJsonArray checked{u"StateChanged"_s, u"checked"_s, u"box"_s};
    const QJsonArray hasCome{u"ChildrenChanged"_s, u"add"_s, u"window"_s, u"list"_s};
    const DescribedWindow page({
        {u"root"_s, QJsonObject{{u"toolkit"_s, u"Chromium"_s},
                                {u"children"_s, QJsonArray{u"window"_s}},
                                {u"shown"_s, u"page"_s},
                                {u"events"_s, QJsonArray{focused, checked, hasCome}}}},
        {u"window"_s, QJsonObject{{u"role"_s, 23},
                                  {u"name"_s, u"page"_s},
                                  {u"frame"_s, QJsonArray{0, 0, 4000, 4000}},
                                  {u"inside"_s, u"label"_s}}},
        {u"label"_s, QJsonObject{{u"role"_s, label}, {u"frame"_s, QJsonArray{0, 0, 4000, 4000}}}},
        {u"box"_s, QJsonObject{{u"role"_s, checkBox}, {u"name"_s, u"Express"_s}, {u"frame"_s, QJsonArray{0, 0, 9, 9}}}},
        {u"list"_s, QJsonObject{{u"role"_s, listBox}}},
    });
    std::optional<DesktopWindow> shown;
    waitUntil([&] {
        shown = applications->frontmostWindow();
        return shown && shown->title.asWritten() == u"page";
    });
    const auto click = [&] {
        const ObservedInputEvent press{.kind = ObservedInputKind::pointerDown,
                                       .time = clock.monotonic(),
                                       .location = shown->frame.center(),
                                       .target = RunningApplication{.processIdentifier = shown->processIdentifier},
                                       .windowID = shown->id};
        page.tellEvents();
        return runAsync(elements->at(press));
    };
    EXPECT_FALSE(elements->haveOpenedList());
    ClickedElement element;
    const QDeadlineTimer end(30s);  // until its events are heard
    while (!element.name && !end.hasExpired()) element = click();
    EXPECT_EQ(element, (ClickedElement{u"check box"_s, u"Express"_s}));
    waitUntil([&] { return elements->haveOpenedList(); });
}

TEST_F(ClickedElementsTest, AreKnownAlsoWhereSomethingWasDropped) {
    const auto moveTo = [](QPoint place) {
        run(u"xdotool"_s, {u"mousemove"_s, QString::number(place.x()), QString::number(place.y())});
    };
    const auto dragTo = [&](FormWindow::Row row, std::chrono::milliseconds rest, const QString& openedFolder = {}) {
        moveTo(form->placeOf(FormWindow::text));
        std::optional<PressedMouse> button(std::in_place);
        ObservedInputEvent event{.kind = ObservedInputKind::pointerDown,
                                 .time = clock.monotonic(),
                                 .location = form->placeOf(FormWindow::text),
                                 .topLevelID = form->program.window().topLevelID};
        runAsync(elements->at(event));
        event.location = form->placeOf(row);
        const QPoint next = form->placeOf(FormWindow::field);
        const DesktopWindow window = form->program.window();
        const auto setTitle = [&](const QString& title) {
            run(u"xdotool"_s, {u"set_window"_s, u"--name"_s, title, QString::number(window.id)});
        };
        if (!openedFolder.isEmpty()) setTitle(openedFolder);
        moveTo(event.location);
        runAsync(clock.sleep(rest));
        button.reset();
        event.kind = ObservedInputKind::pointerUp;
        event.time = clock.monotonic();
        moveTo(next);  // the user goes on at once
        const ClickedElement target = runAsync(elements->underDrop(event));
        setTitle(window.title.asWritten());
        return target;
    };
    ClickedElement element;
    waitUntil([&] {
        element = dragTo(FormWindow::button, 500ms);
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"push button"_s, u"Send"_s}));
    EXPECT_EQ(dragTo(FormWindow::button, 0ms), ClickedElement()) << "by now, the drop may have changed it";
    const QString window = ClickedElement::window.toString();
    EXPECT_EQ(dragTo(FormWindow::button, 500ms, u"Paid"_s), (ClickedElement{window, {}})) << "it may be a folder, too";
    EXPECT_EQ(dragTo(FormWindow::button, 500ms, u"Send"_s), (ClickedElement{window, u"Send"_s})) << "it has opened";
    EXPECT_EQ(dragTo(FormWindow::button, 1500ms, u"March"_s), (ClickedElement{window, u"March"_s}))
        << "a folder would have opened";
}

/// LibreOffice under KDE bears no question while the button is held.
TEST_F(ClickedElementsTest, AreListsOfDialogsOntoWhichSomethingWasDroppedWhereNobodyIsAskedMeanwhile) {
    const QJsonArray all{0, 0, 4000, 4000};
    const DescribedWindow office(
        {{u"root"_s, QJsonObject{{u"children"_s, QJsonArray{u"window"_s}},
                                 {u"toolkit"_s, u"Qt"_s},
                                 {u"name"_s, u"soffice.bin"_s},
                                 {u"shown"_s, u"Layout"_s}}},
         {u"window"_s,
          QJsonObject{
              {u"role"_s, 16}, {u"name"_s, u"Layout"_s}, {u"frame"_s, all}, {u"children"_s, QJsonArray{u"list"_s}}}},
         {u"list"_s, QJsonObject{{u"role"_s, 31}, {u"name"_s, u"Row Fields:"_s}, {u"frame"_s, all}}}});
    std::optional<DesktopWindow> window;
    const auto findWindow = [&] {
        window = applications->frontmostWindow();
        return window && window->title.asWritten() == u"Layout";
    };
    waitUntil(findWindow);
    ObservedInputEvent event{.kind = ObservedInputKind::pointerDown,
                             .location = window->frame.center(),
                             .target = applications->ownerOf(*window),
                             .topLevelID = window->topLevelID,
                             .windowID = window->id};
    const auto drop = [&](bool hasCarried) {
        event.time = clock.monotonic();
        event.hasCarried = hasCarried;
        return runAsync(elements->underDrop(event));
    };
    const auto isKnown = [&] {
        AccessibilitySnapshotReader reader(clock, *applications, AccessibilityReadPolicy::click,
                                           std::make_shared<QuestionTime>(clock));
        return std::holds_alternative<AccessibilityNodeSnapshot>(runAsync(reader.readElement(*window, event.location)));
    };
    waitUntil(isKnown);
    EXPECT_EQ(drop(true), ClickedElement()) << "in a document, the drop may have changed it";
    run(u"xprop"_s, {u"-id"_s, QString::number(window->id), u"-f"_s, u"WM_TRANSIENT_FOR"_s, u"32x"_s, u"-set"_s,
                     u"WM_TRANSIENT_FOR"_s, u"1"_s});
    waitUntil([&] { return findWindow() && window->dialogOf != 0; });
    EXPECT_EQ(drop(true), (ClickedElement{u"list"_s, u"Row Fields:"_s}));
    EXPECT_EQ(drop(false), ClickedElement()) << "only the list was scrolled";
}

TEST_F(ClickedElementsTest, AreBoxesAlsoWhenTheirListCoversThem) {
    const TemporaryFolder folder;
    const Program program(*applications, u"Customer"_s, u"/usr/lib/qt6/bin/qml"_s, {folder.write("box.qml", R"(
import QtQuick

Window {
    id: form
    title: "Customer"
    visible: true
    width: 300
    height: 100
    Item { anchors.fill: parent; Accessible.role: Accessible.ComboBox }
    Window {
        title: "list"
        flags: Qt.ToolTip | Qt.BypassWindowManagerHint
        visible: true
        x: form.x
        y: form.y
        width: 300
        height: 100
    }
}
)")});
    const QPoint place = program.window().frame.center();
    const auto isCovered = [&] {
        const auto window = applications->windowAt(place);
        return window && !window->isManaged && window->processIdentifier == program.pid();
    };
    ClickedElement element;
    waitUntil([&] {
        if (!isCovered()) return false;
        const PressedMouse button;
        element = runAsync(elements->at({.kind = ObservedInputKind::pointerDown,
                                         .time = clock.monotonic(),
                                         .location = place,
                                         .topLevelID = program.window().topLevelID,
                                         .windowID = program.window().id}));
        return element.role.has_value();
    });
    EXPECT_EQ(element.role, u"combo box");
}

TEST_F(ClickedElementsTest, AreFilesByWhatThePressHasSelectedUnlessTheUserHasGoneOn) {
    const TemporaryFolder letters;
    letters.write("a.txt", "");
    const QString title = QFileInfo(letters.path()).fileName();
    const QJsonArray all{0, 0, 4000, 4000};
    const DescribedWindow files(
        {{u"root"_s,
          QJsonObject{{u"children"_s, QJsonArray{u"window"_s}}, {u"toolkit"_s, u"gtk"_s}, {u"shown"_s, title}}},
         {u"window"_s, QJsonObject{{u"role"_s, 23},
                                   {u"name"_s, title},
                                   {u"frame"_s, all},
                                   {u"inside"_s, u"files"_s},
                                   {u"children"_s, QJsonArray{u"files"_s, u"place"_s, u"status"_s}}}},
         {u"files"_s, QJsonObject{{u"role"_s, 17}, {u"frame"_s, all}}},
         {u"place"_s, QJsonObject{{u"role"_s, 79}, {u"editable"_s, true}, {u"text"_s, letters.path()}}},
         {u"status"_s, QJsonObject{{u"role"_s, 54}, {u"name"_s, u"'a.txt'  |  0 bytes"_s}}}});
    std::optional<DesktopWindow> window;
    waitUntil([&] {
        window = applications->frontmostWindow();
        return window && window->title.asWritten() == title;
    });
    ObservedInputEvent press{.kind = ObservedInputKind::pointerDown,
                             .location = window->frame.center(),
                             .target = applications->ownerOf(*window),
                             .topLevelID = window->topLevelID,
                             .windowID = window->id};
    const auto click = [&](const std::function<void()>& next) {
        const PressedMouse button;
        press.time = clock.monotonic();
        auto element = elements->at(press);
        next();
        return runAsync(std::move(element));
    };
    ClickedElement element;
    waitUntil([&] {
        element = click([] {});
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"icon"_s, u"a.txt"_s}));
    EXPECT_EQ(click([&] { elements->noteRepeatedPress(); }), element) << "a double click opens what it has selected";
    EXPECT_EQ(click([&] { runAsync(elements->underDrop(press)); }).name, std::nullopt)
        << "it may have selected another one";
}

TEST_F(ClickedElementsTest, AreCellsWhoseOpenListTellsOfThemAfterTheClick) {
    const DescribedTable table(*applications, DescribedTable::Keyboard::inListOfC5);
    const auto clickAt = [&](QPoint place) {
        return runAsync(elements->at({.kind = ObservedInputKind::pointerDown,
                                      .time = clock.monotonic(),
                                      .location = place,
                                      .target = table.application(),
                                      .topLevelID = table.window().topLevelID,
                                      .windowID = table.window().id}));
    };
    const QPoint buttonOverD5(100, 100), d5(125, 100);
    ClickedElement element;
    waitUntil([&] {
        element = clickAt(buttonOverD5);
        return element.role.has_value();
    });
    EXPECT_EQ(element, (ClickedElement{u"table cell"_s, u"C5"_s}));
    EXPECT_EQ(clickAt(d5), ClickedElement()) << "the click has had its effect";
}

TEST_F(ClickedElementsTest, AreNotMistakenForWhatIsThereLater) {
    clickUntilTold(FormWindow::button);
    const QPoint button = form->placeOf(FormWindow::button);
    EXPECT_EQ(click(form->program, button, 1s), ClickedElement());
    EXPECT_EQ(clickReleasedAtOnce(form->program, button), ClickedElement()) << "the click has had its effect";

    const Terminal other(*applications, u"other"_s, {u"-geometry"_s, u"20x5+0+0"_s});
    EXPECT_EQ(click(other, button), ClickedElement()) << "the window that was clicked has gone";

    const Terminal passwords(*applications, u"passwords"_s, {u"-class"_s, u"KeePassXC"_s});
    EXPECT_EQ(click(passwords, passwords.window().frame.center()), ClickedElement());
}
