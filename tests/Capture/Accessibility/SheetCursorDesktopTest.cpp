#include "Capture/Accessibility/FilledFields.h"
#include "Support/DescribedTable.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(SheetCursor, NamesTheCellThatIsFilledInProgramsThatTellNothing) {
    SystemClock clock;
    const auto applications = std::make_shared<RunningApplications>();
    const DescribedTable table(*applications);

    const auto fields =
        FilledFields::ofDesktop(clock, applications, std::make_shared<QuestionTime>(clock), [] { return 0ns; });
    fields->start([](const KeyboardChoice&) {});
    auto pause = 300ms;  // on a busy computer, programs need more
    const auto letFollow = [&] {
        runAsync(clock.sleep(pause));
        pause += pause / 4;
    };
    const auto send = [&](ObservedInputEvent event) {
        event.time = clock.monotonic();
        event.frontmostWindowID = table.window().id;
        fields->note(event);
        letFollow();
    };
    send({.kind = ObservedInputKind::pointerDown, .location = QPoint(60, 100)});  // C5
    waitUntil([&] {
        send({.kind = ObservedInputKind::keyDown, .key = ObservedKey::tab});
        const auto field = runAsync(fields->fieldOf(Typing{clock.monotonic(), false}, table.window().id));
        return field == ClickedElement{u"table cell"_s, u"D5"_s};
    });

    const TemporaryFolder folder;
    const Program form(*applications, u"Customer"_s, u"/usr/bin/python3"_s, {folder.write("form.py", R"(
import gi
gi.require_version("Gtk", "3.0")
from gi.repository import Gtk

window = Gtk.Window(title="Customer")
window.add(Gtk.Button(label="Send"))
window.show_all()
Gtk.main()
)")});
    const auto pressedIn = [&](quint32 window) {
        return runAsync(fields->fieldOf(Typing{clock.monotonic(), true}, window)).value_or(ClickedElement()).name;
    };
    const auto activateTable = [&] {
        run(u"xdotool"_s, {u"windowactivate"_s, u"--sync"_s, QString::number(table.window().id)});
    };
    waitUntil([&] {
        activateTable();
        form.bringToFront();
        letFollow();
        return pressedIn(form.window().id) == u"Send";
    });
    form.hang();  // some programs don't tell that the keyboard has left them
    waitUntil([&] {
        activateTable();
        send({.kind = ObservedInputKind::pointerDown, .location = QPoint(120, 100)});
        return pressedIn(table.window().id) == u"D5";
    });
}
