#include "Capture/Accessibility/DocumentSearch.h"

#include <QProcess>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// Describes a window as browsers do: more buttons than anyone looks through, and the page that is on.
const QString browser =
    uR"PYTHON(
from gi.repository import Gio, GLib
session = Gio.bus_get_sync(Gio.BusType.SESSION)
address = session.call_sync("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress", None, None, 0, -1)[0]
flags = Gio.DBusConnectionFlags
bus = Gio.DBusConnection.new_for_address_sync(
    address, flags.AUTHENTICATION_CLIENT | flags.MESSAGE_BUS_CONNECTION, None, None)
name, path = bus.get_unique_name(), "/org/a11y/atspi/accessible/"
interfaces = Gio.DBusNodeInfo.new_for_xml("""<node>
    <interface name="org.a11y.atspi.Accessible">
        <method name="GetRole"><arg type="u" direction="out"/></method>
        <method name="GetState"><arg type="au" direction="out"/></method>
        <method name="GetChildren"><arg type="a(so)" direction="out"/></method>
        <method name="GetRelationSet"><arg type="a(ua(so))" direction="out"/></method>
    </interface>
    <interface name="org.a11y.atspi.Document">
        <method name="GetAttributeValue"><arg type="s"/><arg type="s" direction="out"/></method>
    </interface></node>""").interfaces
children = {"root": ["window"], "window": [f"button{i}" for i in range(200)]}
frame, web_document, node_child_of, embeds, showing = 23, 95, 7, 13, 1 << 25

def answer(bus, sender, place, interface, question, arguments, invocation):
    element = place[len(path):]
    relations = [(node_child_of, [(name, path + "root")]), (embeds, [(name, path + "page")])]
    answers = {
        "GetRole": lambda: ("(u)", (web_document if element == "page" else frame,)),
        "GetState": lambda: ("(au)", ([showing, 0],)),
        "GetChildren": lambda: ("(a(so))", ([(name, path + child) for child in children.get(element, [])],)),
        "GetRelationSet": lambda: ("(a(ua(so)))", (relations if element == "window" else [],)),
        "GetAttributeValue": lambda: ("(s)", ("https://example.com/shop",)),
    }
    invocation.return_value(GLib.Variant(*answers[question]()))

for element in ["root", "window", "page"]:
    for interface in interfaces:
        bus.register_object(path + element, interface, answer, None, None)
bus.call_sync("org.a11y.atspi.Registry", path + "root", "org.a11y.atspi.Socket", "Embed",
              GLib.Variant("((so))", ((name, path + "root"),)), None, 0, -1)
print("ready", flush=True)
GLib.MainLoop().run()
)PYTHON"_s;

}  // namespace

TEST(DocumentSearch, TakesTheWordOfABrowserWithManyTabs) {
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    program.start(u"/usr/bin/python3"_s, {u"-c"_s, browser});
    ASSERT_TRUE(program.waitForReadyRead());

    const DesktopWindow shown{.processIdentifier = static_cast<qint32>(program.processId())};
    const AccessibleWindow window(shown, std::chrono::seconds(5), QDeadlineTimer(20'000));
    EXPECT_EQ(DocumentSearch().documentOf(window, shown), u"https://example.com/shop"_s);
    program.kill();
    program.waitForFinished();
}
