#include "Platform/LoginItem.h"

#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Text/AppPersona.h"
#include "Platform/Linux/GLib.h"
#include "Platform/Linux/X11/X11Connection.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QStandardPaths>
#include <QThread>

#include <algorithm>
#include <string_view>

namespace {

constexpr auto group = G_KEY_FILE_DESKTOP_GROUP;
const QString option = QStringLiteral("--at-login");

struct KeyFileFree {
    void operator()(GKeyFile* file) const noexcept { g_key_file_unref(file); }
};
using KeyFile = std::unique_ptr<GKeyFile, KeyFileFree>;

QString entryPath() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + QStringLiteral("/autostart/") +
           QCoreApplication::applicationName() + QStringLiteral(".desktop");
}

/// To the toolkits, by a program that begins with an empty list.
bool isDesktopTellingFont(const X11Connection& x) {
    const auto selection = xcb_get_selection_owner(x, x.atom("_XSETTINGS_S0"));
    const xcb_window_t owner = x.reply(xcb_get_selection_owner_reply, selection)->owner;
    if (owner == XCB_NONE) return false;
    constexpr quint32 all = 1 << 16;
    const auto settings =
        xcb_get_property(x, 0, owner, x.atom("_XSETTINGS_SETTINGS"), XCB_GET_PROPERTY_TYPE_ANY, 0, all);
    const auto answer = x.replyIfAny(xcb_get_property_reply, settings);
    if (!answer) return false;
    const auto* const text = static_cast<const char*>(xcb_get_property_value(answer.get()));
    return std::string_view(text, xcb_get_property_value_length(answer.get())).find("Gtk/FontName") !=
           std::string_view::npos;
}

/// As one word of the command line in a desktop entry.
QString quoted(QString program) {
    for (const QChar special : {u'\\', u'"', u'`', u'$'}) program.replace(special, QString(u'\\') + special);
    return u'"' + program.replace(u'%', QStringLiteral("%%")) + u'"';
}

}  // namespace

bool LoginItem::hasStartedApplication() { return QCoreApplication::arguments().contains(option); }

void LoginItem::awaitDesktop(std::span<const char* const> arguments) {
    // Others tell it before they start anything, or have it in their files.
    if (!qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(u':').contains(u"GNOME")) return;
    if (std::ranges::none_of(arguments, [](const char* word) { return option == QLatin1StringView(word); })) return;
    const QDeadlineTimer patience(std::chrono::seconds(5));
    ignoringErrors([&] {
        const X11Connection& x = X11Connection::forQuestions();
        while (!isDesktopTellingFont(x) && !patience.hasExpired()) QThread::msleep(20);
    });
}

bool LoginItem::isEnabled() {
    const KeyFile entry(g_key_file_new());
    if (!g_key_file_load_from_file(entry.get(), QFile::encodeName(entryPath()).constData(), G_KEY_FILE_NONE, nullptr))
        return false;
    const auto says = [&](const char* key) { return g_key_file_get_boolean(entry.get(), group, key, nullptr); };
    // With the second one some desktops turn an entry off.
    const char* const desktopsSwitch = "X-GNOME-Autostart-enabled";
    return !says("Hidden") &&
           (!g_key_file_has_key(entry.get(), group, desktopsSwitch, nullptr) || says(desktopsSwitch));
}

void LoginItem::setEnabled(bool isEnabled) {
    const QString path = entryPath();
    if (!isEnabled) {
        Files::remove(path);
        return;
    }
    const KeyFile entry(g_key_file_new());
    const auto set = [&](const char* key, const QString& value) {
        g_key_file_set_string(entry.get(), group, key, value.toUtf8().constData());
    };
    const QString program = QCoreApplication::applicationFilePath();
    set("Type", QStringLiteral("Application"));
    set("Name", localizedName(AppPersona::orvel));
    set("Exec", quoted(program) + u' ' + option);
    set("TryExec", program);  // nothing happens once the application is gone
    set("Icon", QStringLiteral("brivanta"));

    gsize size = 0;
    const GLibString text(g_key_file_to_data(entry.get(), &size, nullptr));
    Files::ensureFolder(Paths::parent(path));
    OutputFile file(path, OutputFile::Existing::replaced);
    file.write({text.get(), static_cast<qsizetype>(size)});
    file.finish();
}
