#include "Capture/Accessibility/FilledFields.h"
#include "Core/Files/OutputFile.h"
#include "Support/DescribedWindow.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QJsonObject part(int role, const QString& name, const QJsonArray& frame, const QJsonArray& children = {}) {
    return {{u"role"_s, role}, {u"name"_s, name}, {u"frame"_s, frame}, {u"children"_s, children}};
}

/// As office programs under KDE describe a table. They don't tell where the keyboard goes: it is in D5.
QJsonObject table() {
    constexpr int frame = 23, sheet = 55, cell = 56, spreadsheet = 92;
    QJsonObject cells = part(sheet, u"Sheet Members"_s, {0, 20, 500, 100}, {u"C5"_s, u"D5"_s});
    cells[u"inside"_s] = QJsonArray{u"C5"_s, u"D5"_s};
    cells[u"cells"_s] = QJsonObject{{u"4,2"_s, u"C5"_s}, {u"4,3"_s, u"D5"_s}};
    QJsonObject c5 = part(cell, u"C5"_s, {25, 0, 60, 20}), d5 = part(cell, u"D5"_s, {85, 0, 60, 20});
    c5[u"text"_s] = d5[u"text"_s] = u""_s;
    c5[u"role name"_s] = d5[u"role name"_s] = u"table cell"_s;
    d5[u"focused"_s] = true;
    return {
        {u"root"_s,
         QJsonObject{{u"toolkit"_s, u"Qt"_s}, {u"children"_s, QJsonArray{u"window"_s}}, {u"shown"_s, u"sheets"_s}}},
        {u"window"_s, part(frame, u"Members"_s, {10, 40, 500, 400}, {u"contents"_s})},
        {u"contents"_s, part(frame, u"Members"_s, {10, 40, 500, 370}, {u"client"_s})},
        {u"client"_s, part(spreadsheet, {}, {0, 0, 500, 370}, {u"sheet"_s})},
        {u"sheet"_s, cells},
        {u"C5"_s, c5},
        {u"D5"_s, d5},
    };
}

}  // namespace

TEST(SheetCursor, NamesTheCellThatIsFilledInProgramsThatTellNothing) {
    const QString programs = qEnvironmentVariable("XDG_DATA_HOME") + u"/applications"_s;
    ASSERT_TRUE(QDir().mkpath(programs));
    Files::write(programs + u"/sheets.desktop"_s,
                 "[Desktop Entry]\nType=Application\nName=Sheets\nExec=sh\nCategories=Office;Spreadsheet;\n");
    SystemClock clock;
    const auto applications = std::make_shared<RunningApplications>();
    const DescribedWindow program(table());
    std::optional<DesktopWindow> shown;
    waitUntil([&] {
        shown = applications->frontmostWindow();
        return shown && shown->title.asWritten() == u"sheets";
    });

    const auto fields = FilledFields::ofDesktop(clock, applications);
    fields->start([](const KeyboardChoice&) {});
    const auto send = [&](ObservedInputEvent event) {
        event.time = clock.monotonic();
        event.frontmostWindowID = shown->id;
        fields->note(event);
        runAsync(clock.sleep(300ms));
    };
    send({.kind = ObservedInputKind::pointerDown, .location = QPoint(60, 100)});  // C5
    waitUntil([&] {
        send({.kind = ObservedInputKind::keyDown, .key = ObservedKey::tab});
        const auto field = runAsync(fields->fieldOf(Typing{clock.monotonic(), false}, shown->id));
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
        run(u"xdotool"_s, {u"windowactivate"_s, u"--sync"_s, QString::number(shown->id)});
    };
    waitUntil([&] {
        activateTable();
        form.bringToFront();
        runAsync(clock.sleep(200ms));
        return pressedIn(form.window().id) == u"Send";
    });
    form.hang();  // some programs don't tell that the keyboard has left them
    waitUntil([&] {
        activateTable();
        send({.kind = ObservedInputKind::pointerDown, .location = QPoint(120, 100)});
        return pressedIn(shown->id) == u"D5";
    });
}
