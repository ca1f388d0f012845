#include "Capture/Accessibility/FilledFields.h"
#include "Platform/Linux/Accessibility/AccessibilityBus.h"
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
    std::shared_ptr<FilledFields> startedFields() {
        auto started = FilledFields::ofDesktop(clock, applications, questionTime, [] { return 0ns; });
        started->start([this](const KeyboardChoice& choice) { choices.push_back(choice); });
        return started;
    }
    void press(const QString& key) { run(u"xdotool"_s, {u"key"_s, key}); }
    void pressTab() {
        fields->note({.kind = ObservedInputKind::keyDown, .time = clock.monotonic(), .key = ObservedKey::tab});
        press(u"Tab"_s);
    }
    std::optional<ClickedElement> typedNow(bool isSpaceBar = false) {
        return runAsync(fields->fieldOf(Typing{clock.monotonic(), isSpaceBar}, form.window().id));
    }
    /// What the form says of itself: how often that has changed, and the name of what has the keyboard.
    QString news() const {
        QFile file(folder.path("news"));
        return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }
    template <typename Action>
    void waitForNewsAfter(Action action) {
        const QString before = news();
        action();
        waitUntil([&] { return news() != before; });
    }
    void goTo(const QString& name) {
        for (int field = 0; field < 20; ++field) {
            waitForNewsAfter([this] { pressTab(); });
            if (news().section(u' ', 1) == name) return;
        }
        throw std::runtime_error("The form has no such field.");
    }
    /// Goes there with Tab, and again when nothing came of it: a program that has just started tells nothing yet.
    template <typename Condition>
    bool goUntil(const QString& name, Condition isTold) {
        for (auto patience = 1000ms; patience < 20s; patience *= 2) {
            goTo(name);
            for (const auto end = clock.monotonic() + patience; clock.monotonic() < end;) {
                if (isTold()) return true;
                runAsync(clock.sleep(25ms));
            }
        }
        return false;
    }
    bool find(const ClickedElement& element, bool isSpaceBar = false) {
        return goUntil(element.name.value(), [&] { return typedNow(isSpaceBar) == element; });
    }

    const ClickedElement customer{u"text"_s, u"Customer"_s};
    const TemporaryFolder folder;
    SystemClock clock;
    const std::shared_ptr<QuestionTime> questionTime = std::make_shared<QuestionTime>(clock);
    const std::shared_ptr<const RunningApplications> applications = std::make_shared<RunningApplications>();
    std::vector<KeyboardChoice> choices;
    std::shared_ptr<FilledFields> fields = startedFields();
    const Program form{*applications, u"Order form"_s, u"/usr/bin/python3"_s, {folder.write("form.py", R"(
import ctypes
import os
import gi
gi.require_version("Atk", "1.0")
gi.require_version("Gdk", "3.0")
gi.require_version("Gtk", "3.0")
from gi.repository import Atk, Gdk, GLib, GObject, Gtk

window = Gtk.Window(title="Order form")
grid = Gtk.Grid()
window.add(grid)
names = {}
news = []

def tell(name):
    news.append(name)
    GLib.file_set_contents(os.path.dirname(__file__) + "/news", ("%d %s" % (len(news), name)).encode())

def add_field(row, label, **properties):
    field = Gtk.Entry(**properties)
    grid.attach(Gtk.Label(label=label, mnemonic_widget=field), 0, row, 1, 1)
    grid.attach(field, 1, row, 1, 1)
    names[field] = label

def add_button(row, button):
    grid.attach(button, 0, row, 1, 1)
    names[button] = button.get_label()

add_field(0, "Customer", text="secret name")
add_field(1, "Code", text="secret word", visibility=False)
newsletter = Gtk.CheckButton(label="Newsletter")
newsletter.connect("toggled", lambda _: tell("toggled"))
add_button(2, newsletter)
add_button(3, Gtk.Button(label="Send"))

# As office programs do it. The signal's argument is a pointer, which only C can give.
emit = ctypes.CDLL("libgobject-2.0.so.0").g_signal_emit_by_name
emit.argtypes = [ctypes.c_void_p, ctypes.c_char_p, ctypes.c_void_p]
sheet = Gtk.DrawingArea(can_focus=True)
grid.attach(sheet, 0, 4, 1, 1)
cells = []
cells_before = 0

def tell_of_cell():
    emit(hash(sheet.get_accessible()), b"active-descendant-changed", hash(cells[-1]))

def go_to_next_cell():
    cell = Atk.NoOpObject.new(GObject.Object())
    cell.set_role(Atk.Role.TABLE_CELL)
    cells.append(cell)
    cell.set_name("B%d" % (len(cells) - cells_before))
    cell.set_parent(sheet.get_accessible())
    tell_of_cell()
    tell(cell.get_name())

def enter_sheet(*_):
    global cells_before
    cells_before = len(cells)
    GLib.timeout_add(50, go_to_next_cell)

def show_editor():
    editor = Atk.NoOpObject.new(GObject.Object())
    editor.set_role(Atk.Role.PARAGRAPH)
    editor.set_parent(sheet.get_accessible())
    editor.notify_state_change(Atk.StateType.FOCUSED, True)
    editor.notify_state_change(Atk.StateType.DEFUNCT, True)

def press_key(widget, event):
    if event.keyval == Gdk.KEY_Down:
        go_to_next_cell()
    elif event.keyval == Gdk.KEY_x:
        show_editor()
    elif event.keyval == Gdk.KEY_y:
        tell_of_cell()
    return event.keyval in (Gdk.KEY_Down, Gdk.KEY_x, Gdk.KEY_y)

sheet.connect("focus-in-event", enter_sheet)
sheet.connect("key-press-event", press_key)
window.connect("set-focus", lambda _, field: field in names and tell(names[field]))
window.connect("destroy", Gtk.main_quit)
window.show_all()
Gtk.main()
)")}};
};

TEST_F(FilledFieldsTest, AreToldByTheirLabels) {
    EXPECT_TRUE(find({u"push button"_s, u"Send"_s}, true));
    EXPECT_EQ(typedNow(), ClickedElement()) << "letters do nothing to a button";
    EXPECT_TRUE(find(customer));
    goTo(u"Code"_s);
    runAsync(clock.sleep(500ms));
    EXPECT_EQ(typedNow(), ClickedElement()) << "a password";

    const AccessibilityBus bus(5s, QDeadlineTimer(5s));
    const AccessibleElement registry{u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/registry"_s};
    const auto listeners = bus.ask({registry, registry.program, u"GetRegisteredEvents"_s}).value<QDBusArgument>();
    listeners.beginArray();
    EXPECT_TRUE(listeners.atEnd()) << "some programs would carry out each shortcut twice";
    listeners.endArray();
}

TEST_F(FilledFieldsTest, LeaveTheirProgramAloneOnceTheRecordingHasEnded) {
    ASSERT_TRUE(find(customer));
    const auto ownName = [] { return QDBusConnection(AccessibilityBus::connectionName()).baseService(); };
    const QString name = ownName();
    ASSERT_FALSE(name.isEmpty());
    fields.reset();
    waitUntil([&] { return ownName().isEmpty(); });
    waitUntil([&] { return AccessibilityBus(5s, QDeadlineTimer(5s)).processOf(name) == 0; });
    fields = startedFields();
    EXPECT_TRUE(find(customer)) << "the next recording hears of it again";
}

TEST_F(FilledFieldsTest, HaveNoNameWhileTheirProgramMayNotHaveFollowed) {
    fields = startedFields();  // the program runs already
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

TEST_F(FilledFieldsTest, MayBeCellsThatAnyMoveLeadsTo) {
    ASSERT_TRUE(find({u"table cell"_s, u"B1"_s}));
    fields->note({.kind = ObservedInputKind::keyDown, .time = clock.monotonic(), .key = ObservedKey::down});
    EXPECT_EQ(typedNow(), ClickedElement()) << "the program may be slow";
    press(u"Down"_s);
    waitUntil([&] { return typedNow() == ClickedElement{u"table cell"_s, u"B2"_s}; });
}

TEST_F(FilledFieldsTest, MayBeCellsWhoseEditorIsGoneAtOnce) {
    ASSERT_TRUE(find({u"table cell"_s, u"B1"_s}));
    press(u"x"_s);
    runAsync(clock.sleep(100ms));
    EXPECT_EQ(typedNow(), (ClickedElement{u"table cell"_s, u"B1"_s}));
}

TEST_F(FilledFieldsTest, MayBeTheCellToWhoseWindowTheUserHasComeBack) {
    ASSERT_TRUE(find({u"table cell"_s, u"B1"_s}));
    fields->note({.kind = ObservedInputKind::keyDown,
                  .time = clock.monotonic(),
                  .modifiers = Qt::AltModifier,
                  .key = ObservedKey::tab});
    EXPECT_EQ(typedNow(), ClickedElement());
    press(u"y"_s);
    waitUntil([&] { return typedNow() == ClickedElement{u"table cell"_s, u"B1"_s}; });
}

TEST_F(FilledFieldsTest, HaveNoNameWhileTheirProgramIsBehind) {
    ASSERT_TRUE(find({u"table cell"_s, u"B1"_s}));
    for (int move = 0; move < 2; ++move) {
        fields->note({.kind = ObservedInputKind::keyDown, .time = clock.monotonic(), .key = ObservedKey::down});
    }
    press(u"Down"_s);
    runAsync(clock.sleep(100ms));
    EXPECT_EQ(typedNow(), ClickedElement()) << "the user has gone on from B2";
    press(u"Down"_s);
    waitUntil([&] { return typedNow() == ClickedElement{u"table cell"_s, u"B3"_s}; });
}

TEST_F(FilledFieldsTest, AreChosenByKeyboardWhenTheUserHasGoneOn) {
    const auto reach = [&] {  // where text would be none
        ASSERT_TRUE(goUntil(u"Newsletter"_s, [&] { return !typedNow(); }));
    };
    const auto pressSpace = [&] { waitForNewsAfter([&] { press(u"space"_s); }); };
    reach();
    pressSpace();
    runAsync(clock.sleep(300ms));
    EXPECT_THAT(choices, IsEmpty());
    pressTab();
    waitUntil([&] { return !choices.empty(); });
    EXPECT_EQ(choices[0].window, form.window().id);
    EXPECT_THAT(choices[0].elements, testing::ElementsAre(ClickedElement{u"check box"_s, u"Newsletter"_s}));

    reach();
    pressSpace();
    pressSpace();
    runAsync(clock.sleep(300ms));
    runAsync(fields->stop());
    EXPECT_THAT(choices, SizeIs(1)) << "it is as it was";
}

TEST_F(FilledFieldsTest, HoldUpNoEndWhenTheirProgramHangs) {
    ASSERT_TRUE(find(customer));
    for (int field = 0; field < 8; ++field) pressTab();
    form.hang();
    questionTime->endSoon();
    const auto begin = clock.monotonic();
    runAsync(fields->stop());
    EXPECT_LT(clock.monotonic() - begin, 3s) << "the program has 1.5 s for all its fields";
    form.resume();
}
