#include "Security/KeychainAPIKeyVault.h"
#include "Support/RunAsync.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QScopeGuard>
#include <QThread>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// KDE's wallet. It was never opened before, so its own questions to the user take longer than a call may last.
class NewWallet final : public QDBusVirtualObject {
  public:
    NewWallet() {
        EXPECT_TRUE(bus_.registerVirtualObject(u"/modules/kwalletd5"_s, this));
        EXPECT_TRUE(bus_.registerService(u"org.kde.kwalletd5"_s));
    }
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        bus.send(answerTo(call));
        return true;
    }

    bool hasPasswords() const { return !passwords_.empty(); }

  private:
    QDBusMessage answerTo(const QDBusMessage& call) {
        constexpr int password = 1;
        const QString method = call.member();
        const QString key = call.arguments().value(2).toString();
        if (method == u"networkWallet") return call.createReply(u"kdewallet"_s);
        if (method == u"open" && !std::exchange(isSetUp_, true))
            return call.createErrorReply(u"org.freedesktop.DBus.Error.NoReply"_s, u"No reply in time"_s);
        if (method == u"writePassword") passwords_[key] = call.arguments().value(3).toString();
        if (method == u"entryType") return call.createReply(passwords_.contains(key) ? password : 0);
        if (method == u"readPassword") return call.createReply(passwords_[key]);
        return call.createReply(0);
    }

    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, u"wallet"_s);
    std::map<QString, QString> passwords_;
    bool isSetUp_ = false;
};

}  // namespace

TEST(KWalletDesktopTest, SavesTheFirstKeyInANewWallet) {
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    qputenv("KDE_SESSION_VERSION", "5");
    NewWallet wallet;
    QThread walletThread;  // it is also asked by calls that wait for the answer
    wallet.moveToThread(&walletThread);
    walletThread.start();
    const auto end = qScopeGuard([&] { walletThread.quit(), walletThread.wait(); });
    const LLMAPIKeyScope scope{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    KeychainAPIKeyVault vault;
    runAsync(vault.storeAPIKey(u"first"_s, scope));
    EXPECT_EQ(runAsync(vault.apiKey(scope)), u"first"_s);
    EXPECT_TRUE(wallet.hasPasswords());
}
