#include "Platform/DisplacedWindows.h"
#include "Platform/Linux/GLib.h"
#include "Support/EventLoop.h"
#include "Support/RunAsync.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDBusVirtualObject>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// A desktop, as far as others can ask for one of its properties.
class Desktop final : public QDBusVirtualObject {
  public:
    Desktop(const QString& name, const QString& path, QVariant answer)
        : answer(std::move(answer)), name_(name), path_(path) {
        EXPECT_TRUE(bus_.registerVirtualObject(path, this));
        EXPECT_TRUE(bus_.registerService(name));
    }
    ~Desktop() override { QDBusConnection::disconnectFromBus(connection); }

    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        if (isBusy) return true;
        return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(answer))));
    }
    void tellOfChange(const QString& property) {
        auto signal = QDBusMessage::createSignal(path_, u"org.freedesktop.DBus.Properties"_s, u"PropertiesChanged"_s);
        signal << name_ << QVariantMap{{property, answer}} << QStringList();
        bus_.send(signal);
    }
    /// As KWin does without its compositor.
    void takeObjectAway() { bus_.unregisterObject(path_); }

    QVariant answer;
    bool isBusy = false;

  private:
    static inline const QString connection = u"desktop"_s;
    const QString name_, path_;
    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, connection);
};

}  // namespace

TEST(DisplacedWindows, MayBeSeenUntilTheOverviewHasPutThemBack) {
    DisplacedWindows windows;
    EXPECT_FALSE(runAsync(windows.mayBeSeen())) << "this desktop displaces none";

    auto shell = std::make_unique<Desktop>(u"org.gnome.Shell"_s, u"/org/gnome/Shell"_s, false);
    EXPECT_FALSE(runAsync(windows.mayBeSeen()));
    shell->answer = true;
    EXPECT_TRUE(runAsync(windows.mayBeSeen())) << "though it has told nobody yet";

    shell->answer = false;
    shell->tellOfChange(u"OverviewActive"_s);
    waitUntil([&] { return runAsync(windows.mayBeSeen()); });
    const auto closedAt = std::chrono::steady_clock::now();
    waitUntil([&] { return !runAsync(windows.mayBeSeen()); });
    EXPECT_GE(std::chrono::steady_clock::now() - closedAt, std::chrono::milliseconds(400));

    shell->isBusy = true;
    EXPECT_TRUE(runAsync(windows.mayBeSeen())) << "it may be open";
    shell.reset();
    waitUntil([&] { return !runAsync(windows.mayBeSeen()); });  // it went with its desktop
}

TEST(DisplacedWindows, MayBeSeenUnderTheMagnifierOfGnome) {
    qputenv("GSETTINGS_BACKEND", "memory");
    const GLibObject<GSettings> settings(g_settings_new("org.gnome.desktop.a11y.applications"));
    const auto turnOn = [&](bool isOn) { g_settings_set_boolean(settings.get(), "screen-magnifier-enabled", isOn); };
    DisplacedWindows windows;
    turnOn(true);
    EXPECT_FALSE(runAsync(windows.mayBeSeen())) << "this desktop is not GNOME";
    const Desktop shell(u"org.gnome.Shell"_s, u"/org/gnome/Shell"_s, false);
    EXPECT_TRUE(runAsync(windows.mayBeSeen()));
    turnOn(false);
    waitUntil([&] { return !runAsync(windows.mayBeSeen()); });
}

TEST(DisplacedWindows, MayBeSeenUnderTheMagnifierOfKde) {
    DisplacedWindows windows;
    Desktop kwin(u"org.kde.KWin"_s, u"/Effects"_s, QStringList{u"diminactive"_s});
    EXPECT_FALSE(runAsync(windows.mayBeSeen()));
    kwin.answer = QStringList{u"diminactive"_s, u"zoom"_s};
    EXPECT_TRUE(runAsync(windows.mayBeSeen()));
    kwin.answer = QStringList();
    EXPECT_TRUE(runAsync(windows.mayBeSeen())) << "the picture may be older than the answer";
    EXPECT_FALSE(runAsync(windows.mayBeSeen()));
    kwin.takeObjectAway();
    EXPECT_FALSE(runAsync(windows.mayBeSeen())) << "its compositor is off";
}
