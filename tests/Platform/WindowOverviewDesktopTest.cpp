#include "Platform/WindowOverview.h"
#include "Support/EventLoop.h"
#include "Support/RunAsync.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDBusVirtualObject>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// GNOME's desktop, as far as others can ask it.
class Shell final : public QDBusVirtualObject {
  public:
    Shell() {
        EXPECT_TRUE(bus_.registerVirtualObject(path, this));
        EXPECT_TRUE(bus_.registerService(name));
    }
    ~Shell() override { QDBusConnection::disconnectFromBus(connection); }

    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        if (isBusy) return true;
        return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(isOverviewOpen))));
    }
    void tellOfChange() {
        auto signal = QDBusMessage::createSignal(path, u"org.freedesktop.DBus.Properties"_s, u"PropertiesChanged"_s);
        signal << name << QVariantMap{{u"OverviewActive"_s, isOverviewOpen}} << QStringList();
        bus_.send(signal);
    }

    bool isOverviewOpen = false;
    bool isBusy = false;

  private:
    static inline const QString name = u"org.gnome.Shell"_s, path = u"/org/gnome/Shell"_s, connection = u"shell"_s;
    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, connection);
};

}  // namespace

TEST(WindowOverview, IsShownUntilItsWindowsAreBackAtTheirPlaces) {
    const WindowOverview overview;
    EXPECT_FALSE(runAsync(overview.isShown())) << "this desktop has none";

    auto shell = std::make_unique<Shell>();
    EXPECT_FALSE(runAsync(overview.isShown()));
    shell->isOverviewOpen = true;
    EXPECT_TRUE(runAsync(overview.isShown())) << "though it has told nobody yet";

    shell->isOverviewOpen = false;
    shell->tellOfChange();
    waitUntil([&] { return runAsync(overview.isShown()); });
    const auto closedAt = std::chrono::steady_clock::now();
    waitUntil([&] { return !runAsync(overview.isShown()); });
    EXPECT_GE(std::chrono::steady_clock::now() - closedAt, std::chrono::milliseconds(400));

    shell->isBusy = true;
    EXPECT_TRUE(runAsync(overview.isShown())) << "it may be open";
    shell.reset();
    EXPECT_FALSE(runAsync(overview.isShown())) << "it went with its desktop";
}
