#include "Platform/ApplicationAliases.h"
#include "Platform/DefaultApplications.h"
#include "Platform/InstalledApplications.h"
#include "Platform/Linux/ApplicationIdentities.h"
#include "Platform/PreferredLanguages.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <gtest/gtest.h>

namespace {

/// The folders of a user who prefers Chinese, laid out before anything asks for them: the system looks only once.
class Home {
  public:
    Home() {
        qputenv("XDG_DATA_HOME", folder.path("user").toUtf8());
        qputenv("XDG_DATA_DIRS", folder.path("flatpak").toUtf8() + ':' + folder.path("system").toUtf8());
        qputenv("XDG_CONFIG_HOME", folder.path("config").toUtf8());
        qputenv("LANG", "zh_CN.UTF-8");
        qputenv("LANGUAGE", "zh_CN");
        qunsetenv("LC_ALL");
        qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");

        entry("system/applications/editor", "Name=Editor\nName[zh_CN]=编辑器\nIcon=pen\nExec=sh %F\nStartupWMClass=Ed");
        entry("system/applications/overridden", "Name=From the system\nExec=sh");
        entry("user/applications/overridden", "Name=From the user\nExec=sh");
        entry("system/applications/removed", "Name=Removed\nExec=sh");
        entry("user/applications/removed", "Name=Removed\nExec=sh\nHidden=true");
        entry("system/applications/helper", "Name=Helper\nExec=sh\nNoDisplay=true");
        entry("system/applications/missing", "Name=Missing\nExec=sh\nTryExec=no-such-program");
        entry("system/applications/suite/writer",
              "Name=Writer\nExec=env MODE=1 sh --writer %U\n"
              "Categories=Office;WordProcessor;");
        entry("flatpak/applications/com.visualstudio.code", "Name=Code\nExec=sh");

        // Writes its arguments, one a line.
        const QString program =
            folder.write("record", "#!/bin/sh\nprintf '%s\\n' \"$@\" > \"$0.new\" && mv \"$0.new\" \"$0.out\"\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        const QByteArray starts = "Exec=\"" + program.toUtf8() + "\" ";
        entry("system/applications/recorder", "Name=Recorder\n" + starts + "--new %F\nCategories=System;FileManager;");
        entry("system/applications/browser", "Name=Browser\n" + starts + "%u");
        folder.write("config/mimeapps.list",
                     "[Default Applications]\nx-scheme-handler/https=browser.desktop\n"
                     "text/plain=recorder.desktop\ninode/directory=recorder.desktop\n"
                     "[Added Associations]\ninode/directory=recorder.desktop;editor.desktop\n");
    }

    /// What the program was given, once it has run.
    QStringList recorded() const {
        waitUntil([&] { return QFile::exists(folder.path("record.out")); });
        const QString text = QString::fromUtf8(folder.read("record.out"));
        QFile::remove(folder.path("record.out"));
        return text.split(u'\n', Qt::SkipEmptyParts);
    }

    void entry(const QByteArray& name, const QByteArray& lines) const {
        folder.write(name + ".desktop", "[Desktop Entry]\nType=Application\n" + lines + '\n');
    }

    const TemporaryFolder folder;
};

const Home home;

QString nameOf(const char* identifier) {
    const auto found = InstalledApplications::find(QString::fromUtf8(identifier));
    return found ? found->name : QString();
}

}  // namespace

TEST(InstalledApplications, AreFileManagersWhenTheySayThatAndNotOnlyOpenFolders) {
    EXPECT_TRUE(InstalledApplications::isFileManager(home.folder.path("record")));
    EXPECT_FALSE(InstalledApplications::isFileManager(QFileInfo(QStringLiteral("/bin/sh")).canonicalFilePath()));
}

TEST(InstalledApplications, AreOfficeProgramsByTheirCategories) {
    EXPECT_TRUE(InstalledApplications::isOfficeProgram(QStringLiteral("suite-writer")));
    for (const auto* other : {"recorder", "editor", "nowhere"}) {
        EXPECT_FALSE(InstalledApplications::isOfficeProgram(QString::fromUtf8(other))) << other;
    }
}

TEST(InstalledApplications, FollowTheRulesOfDesktopEntries) {
    EXPECT_TRUE(preferredLanguages().value(0).startsWith(QStringLiteral("zh")));
    const auto editor = InstalledApplications::find(QStringLiteral("editor")).value();
    EXPECT_EQ(editor.name, QStringLiteral("编辑器"));
    EXPECT_EQ(editor.icon, QStringLiteral("pen"));
    EXPECT_EQ(editor.windowClass, QStringLiteral("Ed"));
    EXPECT_EQ(editor.program, QFileInfo(QStringLiteral("/bin/sh")).canonicalFilePath());
    EXPECT_EQ(editor.entryPath, home.folder.path("system/applications/editor.desktop"));
    EXPECT_EQ(InstalledApplications::inFile(editor.entryPath), editor);

    EXPECT_EQ(nameOf("overridden"), QStringLiteral("From the user"));
    EXPECT_EQ(nameOf("removed"), QString());
    EXPECT_EQ(nameOf("missing"), QString());
    EXPECT_EQ(nameOf("suite-writer"), QStringLiteral("Writer"));
    EXPECT_EQ(InstalledApplications::find(QStringLiteral("suite-writer"))->program, editor.program) << "behind env";
    EXPECT_EQ(nameOf("com.microsoft.VSCode"), QStringLiteral("Code")) << "known by another name here";
    EXPECT_EQ(nameOf("com.microsoft.VSCodeInsiders"), QString());

    QStringList listed, all;
    for (const auto& one : InstalledApplications::all()) {
        all.append(one.identifier);
        if (one.isListed) listed.append(one.identifier);
    }
    EXPECT_EQ(all.join(u' '),
              QStringLiteral("browser com.visualstudio.code editor helper overridden recorder suite-writer"));
    EXPECT_EQ(all.size(), listed.size() + 1);
    EXPECT_FALSE(listed.contains(QStringLiteral("helper")));

    home.entry("user/applications/new", "Name=Just installed\nExec=sh");
    waitUntil([] { return nameOf("new") == QStringLiteral("Just installed"); });
}

TEST(InstalledApplications, GetFilesAsArgumentsWhateverTheirNames) {
    const auto recorder = InstalledApplications::find(QStringLiteral("recorder")).value();
    const QStringList files{home.folder.path("a b;$(touch x)'\".txt"), home.folder.path("%F 一")};
    InstalledApplications::launch(recorder, files);
    EXPECT_EQ(home.recorded(), QStringList(QStringLiteral("--new")) + files);

    auto removed = recorder;
    removed.entryPath.append(QStringLiteral(".gone"));
    EXPECT_THROW(InstalledApplications::launch(removed), LaunchError);
}

TEST(DefaultApplications, OpenOnlyWhatSomeProgramHandles) {
    EXPECT_FALSE(DefaultApplications::open(QUrl(QStringLiteral("x-settings:privacy?camera"))));
    const QString address = QStringLiteral("https://example.org/a?b=c%20d");
    EXPECT_TRUE(DefaultApplications::open(QUrl(address)));
    EXPECT_EQ(home.recorded(), QStringList(address));

    const QString notes = home.folder.write("my files/notes 一.txt", "text");
    EXPECT_TRUE(DefaultApplications::open(QUrl::fromLocalFile(notes)));
    EXPECT_EQ(home.recorded().value(1), notes);
    DefaultApplications::reveal(notes, [] { FAIL(); });
    EXPECT_EQ(home.recorded().value(1), home.folder.path("my files")) << "no file manager offers to select it";
}

TEST(ApplicationIdentities, TakeTheScriptOfAnInterpreterForTheProgram) {
    const TemporaryFolder folder;
    const QString script = QFileInfo(folder.write("secrets", "import time; time.sleep(60)")).canonicalFilePath();
    QProcess python;
    python.start(QStringLiteral("/usr/bin/python3"), {QStringLiteral("-B"), script});
    ASSERT_TRUE(python.waitForStarted());
    // The system knows a program a moment before it knows the program's arguments.
    waitUntil([&] { return ProcessFacts::of(static_cast<qint32>(python.processId())).executable == script; });
    python.kill();
    python.waitForFinished();
}

TEST(ApplicationIdentities, KnowAProgramWhoseFileAnUpdateHasReplaced) {
    const TemporaryFolder folder;
    const QString path = folder.path("vault");
    ASSERT_TRUE(QFile::copy(QStringLiteral("/bin/sleep"), path));
    QProcess vault;
    vault.start(path, {QStringLiteral("60")});
    ASSERT_TRUE(vault.waitForStarted());
    QFile::remove(path);
    EXPECT_EQ(ProcessFacts::of(static_cast<qint32>(vault.processId())).executable, path);
    vault.kill();
    vault.waitForFinished();
}

TEST(ApplicationIdentities, CountDialogsToTheApplicationOfTheirProgram) {
    home.entry("system/applications/office-sheets", "Name=Sheets\nExec=sh --sheets\nStartupWMClass=office-sheets");
    home.entry("system/applications/office-letters", "Name=Letters\nExec=sh --letters\nStartupWMClass=office-letters");
    waitUntil([] { return nameOf("office-letters") == u"Letters"; });  // the system notices new entries a little later
    QProcess office;
    office.start(QStringLiteral("sleep"), {QStringLiteral("60")});
    ASSERT_TRUE(office.waitForStarted());
    ApplicationIdentities identities;
    const auto identify = [&](const QString& windowClass, quint32 window = 1, quint32 dialogOf = 0) {
        return identities.identify({.id = window,
                                    .processIdentifier = static_cast<qint32>(office.processId()),
                                    .className = windowClass,
                                    .dialogOf = dialogOf});
    };
    const auto nameOf = [&](const auto&... window) { return identify(window...).localizedName; };
    EXPECT_EQ(nameOf(QStringLiteral("Office")), u"Office");
    EXPECT_EQ(nameOf(QStringLiteral("office-sheets")), u"Sheets");
    EXPECT_EQ(nameOf(QStringLiteral("Office")), u"Sheets");
    EXPECT_TRUE(identify(QStringLiteral("Office")).isGuess) << "it may be a new window that says more in a moment";
    EXPECT_FALSE(identify(QStringLiteral("office-sheets")).isGuess);
    EXPECT_EQ(nameOf(QStringLiteral("office-letters")), u"Letters");
    EXPECT_EQ(nameOf(QStringLiteral("Office")), u"Office") << "it may belong to either";
    EXPECT_EQ(nameOf(QStringLiteral("office-letters"), 5), u"Letters");
    EXPECT_EQ(nameOf(QStringLiteral("Office"), 6, 5), u"Letters");
    EXPECT_EQ(nameOf(QStringLiteral("Office"), 7, 6), u"Letters") << "the dialog of a dialog";
    EXPECT_EQ(nameOf(QStringLiteral("Office"), 8, 9), u"Office") << "nobody knows that window";
    office.kill();
    office.waitForFinished();
}

TEST(ApplicationIdentities, NameAProgramByNoWordThatTkHasForAllItsWindows) {
    QProcess program;
    program.start(QStringLiteral("sleep"), {QStringLiteral("60")});
    ASSERT_TRUE(program.waitForStarted());
    for (const char* windowClass : {"Sleep", "Toplevel", "Tk"}) {
        const auto application =
            ApplicationIdentities().identify({.processIdentifier = static_cast<qint32>(program.processId()),
                                              .className = QString::fromLatin1(windowClass)});
        EXPECT_EQ(application.localizedName, u"Sleep") << windowClass;
    }
    program.kill();
    program.waitForFinished();
}

TEST(ApplicationIdentities, TakeNobodyForThisApplicationByTheNameOfAWindow) {
    home.entry("system/applications/app.brivanta.mac", "Name=Own\nExec=sh\nStartupWMClass=app.brivanta.mac");
    waitUntil([] { return nameOf("app.brivanta.mac") == u"Own"; });
    QProcess other;
    other.start(QStringLiteral("sleep"), {QStringLiteral("60")});
    ASSERT_TRUE(other.waitForStarted());
    const auto identify = [](qint64 process) {
        return ApplicationIdentities().identify(
            {.processIdentifier = static_cast<qint32>(process), .className = QStringLiteral("app.brivanta.mac")});
    };
    EXPECT_EQ(identify(other.processId()).bundleIdentifier, std::nullopt);
    EXPECT_EQ(identify(getpid()).bundleIdentifier, QStringLiteral("app.brivanta.mac"));
    other.kill();
    other.waitForFinished();

    const QString helper = QCoreApplication::applicationFilePath() + QStringLiteral("-helper");
    QFile::copy(QStringLiteral("/bin/sleep"), helper);
    other.start(helper, {QStringLiteral("60")});
    ASSERT_TRUE(other.waitForStarted());
    QFile::remove(helper);
    EXPECT_EQ(identify(other.processId()).bundleIdentifier, QStringLiteral("app.brivanta.mac"));
    other.kill();
    other.waitForFinished();
}

TEST(ApplicationIdentities, RestOnWhatReallyRuns) {
    const auto application = [](const char* id, const char* program, const char* windowClass = "",
                                bool terminal = false) {
        InstalledApplication one;
        one.identifier = QString::fromUtf8(id);
        one.program = QString::fromUtf8(program);
        one.windowClass = QString::fromUtf8(windowClass);
        one.runsInTerminal = terminal;
        return one;
    };
    InstalledApplication launcher = application("panel-launcher", "/usr/bin/panel");
    launcher.isListed = false;
    const std::vector<InstalledApplication> installed{
        application("calc", "/usr/bin/office", "office-calc"),
        application("firefox", "/usr/bin/firefox"),
        application("firefox_firefox", "/snap/bin/firefox"),
        application("org.example.Vault", "/usr/bin/flatpak"),
        application("org.keepassxc.KeePassXC", "/usr/bin/keepassxc", "keepassxc"),
        launcher,
        application("panel-preferences", "/usr/bin/panel"),
        application("python3", "/usr/bin/python3.11", "", true),
        application("virt-manager", "/usr/bin/virt-manager"),
        application("writer", "/usr/bin/office", "office-writer"),
    };
    struct Case {
        const char *executable, *flatpak, *windowClass, *identifier;
    };
    for (const auto& [executable, flatpak, windowClass, identifier] : std::initializer_list<Case>{
             {"/usr/bin/keepassxc", "", "Firefox", "org.keepassxc.KeePassXC"},  // says it is another program
             {"keepassxc", "", "", "org.keepassxc.KeePassXC"},                  // hides its path
             {"/usr/bin/office", "", "Office-Writer", "writer"},                // one program, several entries
             {"/usr/bin/panel", "", "Panel", "panel-preferences"},              // not what is hidden from menus
             {"/usr/lib/firefox/firefox", "", "Navigator", "firefox"},          // started by a script of its name
             {"/usr/lib/office/office.bin", "", "office-calc", "calc"},         // started by a script of another name
             {"/usr/bin/python3.11", "", "Virt-manager", "virt-manager"},       // run by an interpreter
             {"/snap/firefox/42/usr/lib/firefox/firefox", "", "firefox", "firefox_firefox"},
             {"/app/bin/firefox", "org.example.Vault", "firefox", "org.example.Vault"},
             {"/usr/bin/unknown", "", "Unknown", ""},
             {"", "", "", ""},
         }) {
        const ProcessFacts facts{QString::fromUtf8(executable), QString::fromUtf8(flatpak)};
        const auto* found = matchApplication(installed, facts, {QString::fromUtf8(windowClass)});
        EXPECT_EQ(found ? found->identifier : QString(), QString::fromUtf8(identifier)) << executable << windowClass;
    }

    const InstalledApplication page = application("one-page", "/usr/bin/firefox");
    const QString browser = page.program;
    EXPECT_TRUE(InstalledApplications::isRunningAs(page, {.executable = browser}));
    EXPECT_FALSE(InstalledApplications::isRunningAs(
        page, {.bundleIdentifier = QStringLiteral("firefox"), .executable = browser}))
        << "the browser shows others";
}
