#include "Platform/DefaultApplications.h"
#include "Support/EventLoop.h"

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

}  // namespace

TEST(FileManager, IsAskedToSelectTheFile) {
    FileManager manager;
    auto bus = QDBusConnection::sessionBus();
    ASSERT_TRUE(
        bus.registerObject(QStringLiteral("/org/freedesktop/FileManager1"), &manager, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(bus.registerService(QStringLiteral("org.freedesktop.FileManager1")));
    DefaultApplications::reveal(QStringLiteral("/tmp/my files/工作.zip"));
    waitUntil([&] { return !manager.shown.isEmpty(); });
    EXPECT_EQ(manager.shown, QStringList(QStringLiteral("file:///tmp/my%20files/%E5%B7%A5%E4%BD%9C.zip")));
}

#include "FileManagerDesktopTest.moc"
