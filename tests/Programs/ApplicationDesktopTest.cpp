#include "Platform/ApplicationFolders.h"
#include "Platform/Linux/X11/X11Connection.h"
#include "Platform/Settings.h"
#include "Support/Application.h"
#include "Support/EventLoop.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDir>

#include <gmock/gmock.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

namespace {

QString outputOf(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput()).trimmed();
}

/// What a screen reader finds in this object and all below it.
QStringList readableTexts(const QDBusConnection& bus, const QString& service, const QString& path) {
    const auto ask = [&](const QString& interface, const QString& method, const QVariantList& arguments) {
        QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, method);
        question.setArguments(arguments);
        return bus.call(question, QDBus::Block, 1000).arguments().value(0);
    };
    const QString accessible = u"org.a11y.atspi.Accessible"_s;
    const QVariant name = ask(u"org.freedesktop.DBus.Properties"_s, u"Get"_s, {accessible, u"Name"_s});
    QStringList texts{name.value<QDBusVariant>().variant().toString()};

    const QVariant answer = ask(accessible, u"GetChildren"_s, {});
    if (!answer.canConvert<QDBusArgument>()) return texts;
    const auto children = answer.value<QDBusArgument>();
    for (children.beginArray(); !children.atEnd();) {
        QString childService;
        QDBusObjectPath childPath;
        children.beginStructure();
        children >> childService >> childPath;
        children.endStructure();
        texts += readableTexts(bus, childService, childPath.path());
    }
    children.endArray();
    return texts;
}

QStringList readableTexts() {
    static const QDBusConnection bus = [] {
        const auto question =
            QDBusMessage::createMethodCall(u"org.a11y.Bus"_s, u"/org/a11y/bus"_s, u"org.a11y.Bus"_s, u"GetAddress"_s);
        const QString address = QDBusConnection::sessionBus().call(question).arguments().value(0).toString();
        return QDBusConnection::connectToBus(address, u"accessibility"_s);
    }();
    return readableTexts(bus, u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/accessible/root"_s);
}

/// The desktop's settings, with only the one that tells whether the user likes dark windows.
class DesktopSettings final : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Settings")

  public:
    explicit DesktopSettings(uint colorScheme)
        : bus_(QDBusConnection::connectToBus(QDBusConnection::SessionBus, u"settings"_s)), colorScheme_(colorScheme) {
        bus_.registerObject(u"/org/freedesktop/portal/desktop"_s, this,
                            QDBusConnection::ExportAllSlots | QDBusConnection::ExportAllSignals);
        bus_.registerService(u"org.freedesktop.portal.Desktop"_s);
    }
    ~DesktopSettings() override { QDBusConnection::disconnectFromBus(bus_.name()); }

  public Q_SLOTS:
    QDBusVariant Read(const QString&, const QString&) {
        return QDBusVariant(QVariant::fromValue(QDBusVariant(colorScheme_)));
    }

  Q_SIGNALS:
    void SettingChanged(const QString& group, const QString& key, const QDBusVariant& value);

  private:
    QDBusConnection bus_;
    uint colorScheme_;
};

/// Of the window's background, from 0 to 1; 0 where there is no window.
double brightness() {
    return outputOf(u"import"_s, {u"-window"_s, u"root"_s, u"-format"_s, u"%[fx:p{1500,800}.lightness]"_s, u"info:"_s})
        .toDouble();
}

class ApplicationTest : public testing::Test {
  protected:
    /// Somebody who has met the character before
    void SetUp() override {
        Settings(ApplicationFolders().settingsFile()).set(u"brivanta.welcomeTour.completedVersion"_s, qint64(1));
    }
};

}  // namespace

TEST_F(ApplicationTest, ShowsTheEmptyLibraryAndEndsWhenTheUserQuits) {
    struct Case {
        QString language;
        QString persona;
        QStringList texts;
    };
    const Case cases[] = {
        {u"en_GB"_s,
         u"orvel"_s,
         {u"Work Bundles — Pemble"_s, u"No Work Bundles Yet"_s, u"Completed bundles appear here"_s}},
        {u"zh_CN"_s, u"irvessa"_s, {u"工作包 — 苓舟"_s, u"还没有工作包"_s, u"完成的工作包会出现在这里"_s}},
    };
    for (const auto& [language, persona, texts] : cases) {
        Settings(ApplicationFolders().settingsFile()).set(u"brivanta.selectedPersona.v1"_s, persona);
        Application application(language);
        QStringList shown;
        waitUntil([&] {
            shown = readableTexts();
            return shown.contains(texts.last());
        });
        EXPECT_THAT(shown, IsSupersetOf(texts));

        outputOf(u"xdotool"_s, {u"search"_s, u"--sync"_s, u"--onlyvisible"_s, u"--name"_s, u" — "_s,
                                u"windowactivate"_s, u"--sync"_s});
        outputOf(u"xdotool"_s, {u"key"_s, u"ctrl+q"_s});
        ASSERT_TRUE(application.waitForFinished(-1));
        EXPECT_EQ(application.exitStatus(), QProcess::NormalExit);
        EXPECT_EQ(application.exitCode(), 0);
    }
}

TEST_F(ApplicationTest, SeveralClicksOnItsLauncherStartItOnce) {
    std::vector<std::unique_ptr<Application>> clicks;
    const auto click = [&] { clicks.push_back(std::make_unique<Application>(u"en"_s)); };
    const auto running = [&] {
        return std::ranges::count_if(clicks, [](const auto& started) { return started->state() == QProcess::Running; });
    };
    for (int i = 0; i < 3; ++i) click();
    waitUntil([&] { return running() == 1; });
    click();
    waitUntil([&] { return running() == 1; });
    for (const auto& started : clicks) EXPECT_EQ(started->exitCode(), 0);
    EXPECT_THAT(readableTexts(), Not(Contains(u"Pemble Could Not Start"_s)));
}

TEST_F(ApplicationTest, EndsTheDesktopsBusyMarkWhenItRunsAlready) {
    const Application running(u"en"_s);
    waitUntil([] { return readableTexts().contains(u"No Work Bundles Yet"_s); });
    X11Connection x;
    const quint32 events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x.check(xcb_change_window_attributes_checked(x, x.root(), XCB_CW_EVENT_MASK, &events));
    qputenv("DESKTOP_STARTUP_ID", "launcher-7_TIME42");
    const Application second(u"en"_s);
    qunsetenv("DESKTOP_STARTUP_ID");
    QByteArray told;
    waitUntil([&] {
        while (const X11Event event = x.pollForEvent()) {
            if (eventType(*event) != XCB_CLIENT_MESSAGE) continue;
            const auto& piece = reinterpret_cast<const xcb_client_message_event_t&>(*event);
            if (piece.format == 8) told.append(reinterpret_cast<const char*>(piece.data.data8), sizeof(piece.data));
        }
        return told.endsWith('\0');
    });
    EXPECT_STREQ(told.constData(), "remove: ID=\"launcher-7_TIME42\"");
}

TEST_F(ApplicationTest, SaysInTheUsersLanguageWhatPreventsTheStart) {
    const QString settings = ApplicationFolders().settingsFile();
    ASSERT_TRUE(QFile::remove(settings) && QDir().mkdir(settings));
    const auto restore = qScopeGuard([&] { QDir().rmdir(settings); });
    const Application application(u"zh_CN"_s);
    QStringList shown;
    waitUntil([&] {
        shown = readableTexts();
        return shown.contains(u"无法启动岚序"_s);
    });
    EXPECT_THAT(shown, Contains(u"确定"_s));  // a text of Qt's own
    EXPECT_TRUE(shown.join(u'\n').contains(settings)) << "the user has to find it";
}

TEST_F(ApplicationTest, IsLightOrDarkAsTheDesktop) {
    DesktopSettings settings(1);
    const Application application(u"en"_s);
    const auto choose = [&](uint scheme) {
        Q_EMIT settings.SettingChanged(u"org.freedesktop.appearance"_s, u"color-scheme"_s, QDBusVariant(scheme));
    };
    waitUntil([] { return brightness() > 0.05 && brightness() < 0.3; });
    for (const uint light : {2U, 0U}) {  // 0 is no choice; this desktop's own colours are light
        choose(light);
        waitUntil([] { return brightness() > 0.9; });
        choose(1);
        waitUntil([] { return brightness() < 0.3; });
    }
}

TEST_F(ApplicationTest, HidesItsMemoryFromTheUsersOtherPrograms) {
    // Root's programs may look into all others, unless this right is taken from them.
    const QStringList asUser =
        ::geteuid() == 0 ? QStringList{u"--bounding-set"_s, u"-sys_ptrace"_s} : QStringList{u"--no-new-privs"_s};
    const auto start = [&](QProcess& process, const QString& program) {
        process.start(u"setpriv"_s, asUser + QStringList{program});
        ASSERT_TRUE(process.waitForStarted());
    };
    // Whoever may read a process's memory may know its program, and nobody else.
    const auto programOf = [&](const QProcess& process) {
        const QString link = QStringLiteral("/proc/%1/exe").arg(process.processId());
        return outputOf(u"setpriv"_s, asUser + QStringList{u"readlink"_s, link});
    };
    DesktopSettings settings(1);
    QProcess other;
    start(other, u"cat"_s);
    waitUntil([&] { return programOf(other).endsWith(u"cat"); });

    QProcess application;
    start(application, QStringLiteral(PROGRAM));
    waitUntil([&] { return programOf(application).isEmpty(); });
    waitUntil(
        [] { return brightness() > 0.05 && brightness() < 0.3; });  // the desktop's settings are read all the same
    EXPECT_EQ(application.state(), QProcess::Running);
    EXPECT_EQ(programOf(application), QString());
    for (QProcess* const process : {&other, &application}) process->kill(), process->waitForFinished();
}

#include "ApplicationDesktopTest.moc"
