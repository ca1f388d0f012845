#include "Platform/WindowOverview.h"
#include "Support/EventLoop.h"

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
    explicit Shell(bool isOverviewOpen) : isOverviewOpen_(isOverviewOpen) {
        EXPECT_TRUE(bus_.registerVirtualObject(path, this));
        EXPECT_TRUE(bus_.registerService(name));
    }
    ~Shell() override { QDBusConnection::disconnectFromBus(connection); }

    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        wasAsked = true;
        return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(isOverviewOpen_))));
    }
    void openOverview(bool isOpen) {
        isOverviewOpen_ = isOpen;
        auto signal = QDBusMessage::createSignal(path, u"org.freedesktop.DBus.Properties"_s, u"PropertiesChanged"_s);
        signal << name << QVariantMap{{u"OverviewActive"_s, isOpen}} << QStringList();
        bus_.send(signal);
    }

    bool wasAsked = false;

  private:
    static inline const QString name = u"org.gnome.Shell"_s, path = u"/org/gnome/Shell"_s, connection = u"shell"_s;
    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, connection);
    bool isOverviewOpen_;
};

TEST(WindowOverview, IsShownUntilItsWindowsAreBackAtTheirPlaces) {
    auto shell = std::make_unique<Shell>(false);
    const WindowOverview overview;
    EXPECT_TRUE(overview.isShown()) << "nobody knows yet";
    waitUntil([&] { return !overview.isShown(); });

    shell->openOverview(true);
    waitUntil([&] { return overview.isShown(); });
    const auto closedAt = std::chrono::steady_clock::now();
    shell->openOverview(false);
    waitUntil([&] { return !overview.isShown(); });
    EXPECT_GE(std::chrono::steady_clock::now() - closedAt, std::chrono::milliseconds(450));

    shell->openOverview(true);
    waitUntil([&] { return overview.isShown(); });
    shell.reset();
    waitUntil([&] { return !overview.isShown(); });

    // It begins with its overview open, and tells nobody.
    shell = std::make_unique<Shell>(true);
    waitUntil([&] { return shell->wasAsked; });
    shell->openOverview(false);
    waitUntil([&] { return !overview.isShown(); });
}

TEST(WindowOverview, IsNeverShownWhereThereIsNone) {
    const WindowOverview overview;
    waitUntil([&] { return !overview.isShown(); });
}

}  // namespace
