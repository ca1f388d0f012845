#include "Security/KeychainAPIKeyVault.h"
#include "Support/FailureText.h"
#include "Support/RunAsync.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusVirtualObject>
#include <QProcess>
#include <qt6keychain/keychain.h>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// In the place of the desktop's window that asks for the keyring's password: the user cancels it each time.
class CancelledPasswordWindow final : public QDBusVirtualObject {
  public:
    CancelledPasswordWindow() {
        EXPECT_TRUE(bus_.registerVirtualObject(u"/org/gnome/keyring/Prompter"_s, this));
        EXPECT_TRUE(bus_.registerService(u"org.gnome.keyring.SystemPrompter"_s));
    }
    ~CancelledPasswordWindow() override {
        bus_.unregisterService(u"org.gnome.keyring.SystemPrompter"_s);
        bus_.unregisterObject(u"/org/gnome/keyring/Prompter"_s);
    }
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        const QVariantList arguments = call.arguments();
        bus.send(call.createReply());
        const auto tell = [&](const QString& method, const QVariantList& values) {
            QDBusMessage message =
                QDBusMessage::createMethodCall(call.service(), arguments[0].value<QDBusObjectPath>().path(),
                                               u"org.gnome.keyring.internal.Prompter.Callback"_s, method);
            message.setArguments(values);
            bus.send(message);
        };
        if (call.member() == u"BeginPrompting") tell(u"PromptReady"_s, {QString(), QVariantMap(), QString()});
        if (call.member() == u"StopPrompting") tell(u"PromptDone"_s, {});
        if (call.member() == u"PerformPrompt") {
            ++count_;
            tell(u"PromptReady"_s, {u"no"_s, QVariantMap(), arguments[3]});
        }
        return true;
    }

    /// How often since the last call.
    int takeCount() { return std::exchange(count_, 0); }

  private:
    QDBusConnection bus_ = QDBusConnection::connectToBus(QDBusConnection::SessionBus, u"password window"_s);
    int count_ = 0;
};

void lockKeyring() {
    const auto ask = [](const QString& method, const QVariant& value) {
        QDBusMessage call = QDBusMessage::createMethodCall(u"org.freedesktop.secrets"_s, u"/org/freedesktop/secrets"_s,
                                                           u"org.freedesktop.Secret.Service"_s, method);
        call.setArguments({value});
        const QDBusMessage answer = QDBusConnection::sessionBus().call(call);
        EXPECT_EQ(answer.type(), QDBusMessage::ReplyMessage) << answer.errorMessage().toStdString();
        return answer.arguments().value(0);
    };
    const auto keyring = ask(u"ReadAlias"_s, u"default"_s).value<QDBusObjectPath>();
    ask(u"Lock"_s, QVariant::fromValue(QList{keyring}));
}

const QString withoutPassword = u"printf '\\0' | gnome-keyring-daemon --unlock"_s;  // opens without a question
const QString withPassword = u"printf password | XDG_DATA_HOME=$XDG_DATA_HOME/other gnome-keyring-daemon --unlock"_s;
const QString neverUsed = u"XDG_DATA_HOME=$XDG_DATA_HOME/new gnome-keyring-daemon"_s;

void startKeyring(const QString& command) {
    QProcess::execute(u"sh"_s, {u"-c"_s, command + u" --replace --components=secrets"_s});
}

class KeychainAPIKeyVaultDesktopTest : public testing::Test {
  protected:
    /// What the vault says; nothing when it has no key.
    QString read(const LLMAPIKeyScope& scope) {
        QString key;
        const QString failure = failureTextOf([&] { key = runAsync(vault_.apiKey(scope)).value_or(QString()); });
        return key + failure;
    }
    QString store(const QString& key) {
        return failureTextOf([&] { runAsync(vault_.storeAPIKey(key, scope_)); });
    }

    const LLMAPIKeyScope scope_{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    const LLMAPIKeyScope other_{LLMProvider::qwen, QUrl(u"https://example.com/v2"_s)};
    KeychainAPIKeyVault vault_;
};

const QString invalid = u"The API key is empty or invalid."_s;
const QString unavailable =
    u"The API key could not be accessed in macOS Keychain. Check that GNOME Keyring or KDE's wallet is installed and unlocked."_s;
const QString unreadable = u"The API key stored in macOS Keychain is unreadable."_s;

}  // namespace

TEST_F(KeychainAPIKeyVaultDesktopTest, KeepsOneKeyForEachAddress) {
    EXPECT_EQ(read(scope_), u""_s);
    runAsync(vault_.removeAPIKey(scope_));

    EXPECT_EQ(store(u"  first \n"_s), u""_s);
    runAsync(vault_.storeAPIKey(u"other"_s, other_));
    EXPECT_EQ(read(scope_), u"first"_s);
    EXPECT_EQ(store(u"second"_s), u""_s);
    EXPECT_EQ(read(scope_), u"second"_s);

    for (const QString& wrong : {u" \n"_s, u"a\tb"_s, u"a\u200Bb"_s, QString(8193, u'k')})
        EXPECT_EQ(store(wrong), invalid);
    EXPECT_EQ(read(scope_), u"second"_s) << "a refused key replaces nothing";
    EXPECT_EQ(store(QString(8192, u'k')), u""_s);

    runAsync(vault_.removeAPIKey(scope_));
    EXPECT_FALSE(runAsync(vault_.containsAPIKey(scope_)));
    EXPECT_EQ(read(other_), u"other"_s);
}

TEST_F(KeychainAPIKeyVaultDesktopTest, FindsTheKeysAgainAfterTheKeyringWasStartedAnew) {
    EXPECT_EQ(store(u"first"_s), u""_s);
    for (const QString& key : {u"second"_s, u"third"_s}) {
        startKeyring(withoutPassword);
        EXPECT_EQ(read(scope_), key == u"second" ? u"first"_s : u"second"_s);
        EXPECT_EQ(store(key), u""_s);
    }
}

TEST_F(KeychainAPIKeyVaultDesktopTest, WhoDoesNotOpenTheKeyringIsToldSoAndAskedOnce) {
    startKeyring(withPassword);
    EXPECT_EQ(store(u"key"_s), u""_s);
    lockKeyring();
    CancelledPasswordWindow window;
    EXPECT_EQ(read(scope_), unavailable) << "there is a key";
    EXPECT_EQ(window.takeCount(), 1);
    EXPECT_EQ(failureTextOf([&] { runAsync(vault_.removeAPIKey(scope_)); }), unavailable);
    EXPECT_EQ(window.takeCount(), 1);
    for (const LLMAPIKeyScope& scope : {scope_, other_}) {
        EXPECT_EQ(failureTextOf([&] { runAsync(vault_.storeAPIKey(u"new"_s, scope)); }), unavailable);
        EXPECT_EQ(window.takeCount(), 1);
    }
    EXPECT_EQ(read(other_), u""_s);
    runAsync(vault_.removeAPIKey(other_));
    EXPECT_EQ(window.takeCount(), 0) << "nothing to open it for";

    startKeyring(withPassword);
    EXPECT_EQ(read(scope_), u"key"_s);
}

TEST_F(KeychainAPIKeyVaultDesktopTest, SaysWhenAStoredKeyIsNone) {
    auto* const job = new QKeychain::WritePasswordJob(u"app.brivanta.mac.llm-api-keys"_s);
    job->setKey(scope_.keychainAccount());
    job->setTextData(u" "_s);
    bool isStored = false;
    QObject::connect(job, &QKeychain::Job::finished, [&] { isStored = true; });
    job->start();
    waitUntil([&] { return isStored; });
    EXPECT_EQ(read(scope_), unreadable);
}

TEST_F(KeychainAPIKeyVaultDesktopTest, WhoWantsNoKeyringIsAskedOnce) {
    startKeyring(neverUsed);
    CancelledPasswordWindow window;
    EXPECT_EQ(store(u"key"_s), unavailable);
    EXPECT_EQ(window.takeCount(), 1);
}
