#include "Core/Error.h"
#include "Platform/LoginItem.h"
#include "Support/TemporaryFolder.h"

#include <QCoreApplication>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(LoginItemTest, FollowsWhatTheDesktopFindsInTheFolder) {
    const TemporaryFolder home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    EXPECT_FALSE(LoginItem::isEnabled());
    LoginItem::setEnabled(false);  // nothing to remove is no failure

    LoginItem::setEnabled(true);
    EXPECT_TRUE(LoginItem::isEnabled());
    const QString name = u"autostart/"_s + QCoreApplication::applicationName() + u".desktop"_s;
    const QByteArray entry = home.read(name);
    EXPECT_THAT(
        entry.toStdString(),
        testing::HasSubstr("\nExec=\"" + QCoreApplication::applicationFilePath().toStdString() + "\" --at-login\n"));

    for (const char* const off : {"Hidden=true\n", "X-GNOME-Autostart-enabled=false\n"}) {
        home.write(name, entry + off);  // as settings of desktops do
        EXPECT_FALSE(LoginItem::isEnabled()) << off;
    }
    LoginItem::setEnabled(true);
    EXPECT_TRUE(LoginItem::isEnabled());
    LoginItem::setEnabled(false);
    EXPECT_FALSE(QFile::exists(home.path(name)));

    home.write("blocked");
    qputenv("XDG_CONFIG_HOME", home.path("blocked").toUtf8());
    EXPECT_THROW(LoginItem::setEnabled(true), Error);
}
