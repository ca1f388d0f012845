#include "Security/KeychainAPIKeyVault.h"
#include "Support/RunAsync.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QThread>
#include <QTimer>

#include <atomic>
#include <dlfcn.h>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// For this long a call waits that has not said how long. Outside of tests it is 25 seconds.
constexpr std::chrono::milliseconds usualPatience(100);

/// KDE's wallet. It was never opened before, so it first asks the user, who takes longer than a call usually waits.
class NewWallet final : public QDBusVirtualObject {
  public:
    explicit NewWallet(bool isWanted) : isWanted_(isWanted) {
        qputenv("XDG_CURRENT_DESKTOP", "KDE");
        qputenv("KDE_SESSION_VERSION", "5");
        EXPECT_TRUE(bus_.registerVirtualObject(u"/modules/kwalletd5"_s, this));
        EXPECT_TRUE(bus_.registerService(u"org.kde.kwalletd5"_s));
        // It is also asked by calls that wait for the answer.
        moveToThread(&thread_);
        thread_.start();
    }
    ~NewWallet() override {
        thread_.quit();
        thread_.wait();
        bus_.unregisterService(u"org.kde.kwalletd5"_s);
    }
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        if (call.member() != u"open" || isOpen_) return bus.send(answerTo(call));
        if (waiting_.empty()) {
            ++questionCount_;
            asker_ = call.arguments().value(2).toString();
            QTimer::singleShot(10 * usualPatience, this, [this] { endQuestion(); });
        }
        waiting_.push_back(call);
        return true;
    }

    int passwordCount() const { return int(passwords_.size()); }
    QString folder() const { return folder_; }
    int questionCount() const { return questionCount_; }
    /// Who wants to open it, as the user reads it.
    QString asker() const { return asker_; }

  private:
    void endQuestion() {
        isOpen_ = isWanted_;
        for (const QDBusMessage& call : std::exchange(waiting_, {})) bus_.send(call.createReply(isWanted_ ? 0 : -1));
    }
    QDBusMessage answerTo(const QDBusMessage& call) {
        constexpr int password = 1;
        const QString method = call.member();
        const QString key = call.arguments().value(2).toString();
        if (method == u"networkWallet") return call.createReply(u"kdewallet"_s);
        if (method == u"writePassword") {
            folder_ = call.arguments().value(1).toString();
            passwords_[key] = call.arguments().value(3).toString();
        }
        if (method == u"removeEntry" && passwords_.erase(key) == 0) return call.createReply(-3);
        if (method == u"entryType") return call.createReply(passwords_.contains(key) ? password : 0);
        if (method == u"readPassword") return call.createReply(passwords_[key]);
        return call.createReply(0);
    }

    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, u"wallet"_s);
    QThread thread_;
    const bool isWanted_;
    bool isOpen_ = false;
    std::vector<QDBusMessage> waiting_;
    std::atomic<int> questionCount_ = 0;
    QString asker_;
    QString folder_;
    std::map<QString, QString> passwords_;
};

}  // namespace

/// Takes the place of the D-Bus library's function, for the toolkit too.
extern "C" unsigned dbus_connection_send_with_reply(void* connection, void* message, void** answer, int patienceMs) {
    using Function = decltype(&dbus_connection_send_with_reply);
    static const auto send = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "dbus_connection_send_with_reply"));
    return send(connection, message, answer, patienceMs < 0 ? int(usualPatience.count()) : patienceMs);
}

TEST(KWalletDesktopTest, TheFirstKeyWaitsForTheUser) {
    const LLMAPIKeyScope scope{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    KeychainAPIKeyVault vault;
    {
        const NewWallet wallet(true);
        runAsync(vault.storeAPIKey(u"first"_s, scope));
        EXPECT_EQ(runAsync(vault.apiKey(scope)), u"first"_s);
        EXPECT_EQ(wallet.passwordCount(), 1);
        EXPECT_EQ(wallet.asker(), u"Pemble");
        EXPECT_EQ(wallet.folder(), u"app.brivanta.mac.llm-api-keys") << "where earlier versions have left their keys";
        runAsync(vault.removeAPIKey(scope));
        runAsync(vault.removeAPIKey(scope));
        EXPECT_FALSE(runAsync(vault.containsAPIKey(scope)));
    }
    const NewWallet wallet(false);
    EXPECT_THROW(runAsync(vault.storeAPIKey(u"first"_s, scope)), APIKeyVaultError);
    EXPECT_EQ(wallet.questionCount(), 1) << "who says no is not asked again";
    EXPECT_EQ(wallet.passwordCount(), 0);
}
