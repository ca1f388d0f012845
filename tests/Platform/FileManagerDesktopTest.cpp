#include "Platform/DefaultApplications.h"
#include "Support/EventLoop.h"
#include "Support/TemporaryFolder.h"

#include <QDBusConnection>

#include <gtest/gtest.h>

namespace {

/// Answers on the session bus as file managers do.
class FileManager : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.FileManager1")

  public:
    QStringList shown;

  public Q_SLOTS:
    void ShowItems(const QStringList& uris, const QString&) { shown = uris; }
};

/// Another program on the bus, which has the file manager's name. Else the bus might start one that is installed here.
QDBusConnection busOfManager() {
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, QStringLiteral("file manager"));
    bus.registerService(QStringLiteral("org.freedesktop.FileManager1"));
    return bus;
}

}  // namespace

TEST(FileManager, ShowsTheFolderWhenItCannotSelectAFileAndMayBeMissing) {
    const auto busWithoutManager = busOfManager();
    const TemporaryFolder home;
    for (const char* const folders : {"XDG_DATA_HOME", "XDG_DATA_DIRS"}) qputenv(folders, home.path().toUtf8());
    const QString opened = home.path("opened");
    const auto install = [&](const QByteArray& command) {
        home.write("applications/files.desktop",
                   "[Desktop Entry]\nType=Application\nName=Files\nMimeType=inode/directory;\nExec=" + command + "\n");
    };
    install("ln -s %f \"" + opened.toUtf8() + "\"");
    home.write("applications/mimeapps.list", "[Default Applications]\ninode/directory=files.desktop\n");
    const QString folder = home.makeFolder("my files");
    bool isMissing = false;
    const auto reveal = [&] {
        DefaultApplications::reveal(folder + QStringLiteral("/工作.zip"), [&] { isMissing = true; });
    };
    reveal();
    waitUntil([&] { return QFile::symLinkTarget(opened) == folder; });
    EXPECT_FALSE(isMissing);

    install("no-longer-there %f");
    reveal();
    waitUntil([&] { return isMissing; });
}

TEST(FileManager, IsAskedToSelectTheFile) {
    FileManager manager;
    ASSERT_TRUE(busOfManager().registerObject(QStringLiteral("/org/freedesktop/FileManager1"), &manager,
                                              QDBusConnection::ExportAllSlots));
    DefaultApplications::reveal(QStringLiteral("/tmp/my files/工作.zip"), [] { FAIL(); });
    waitUntil([&] { return !manager.shown.isEmpty(); });
    EXPECT_EQ(manager.shown, QStringList(QStringLiteral("file:///tmp/my%20files/%E5%B7%A5%E4%BD%9C.zip")));
}

#include "FileManagerDesktopTest.moc"
