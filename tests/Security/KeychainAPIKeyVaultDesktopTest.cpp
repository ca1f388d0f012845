#include "Security/KeychainAPIKeyVault.h"
#include "Support/FailureText.h"
#include "Support/RunAsync.h"

#include <QProcess>
#include <qt6keychain/keychain.h>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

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
        QProcess::execute(u"sh"_s,
                          {u"-c"_s, u"printf '\\0' | gnome-keyring-daemon --replace --unlock --components=secrets"_s});
        EXPECT_EQ(read(scope_), key == u"second" ? u"first"_s : u"second"_s);
        EXPECT_EQ(store(key), u""_s);
    }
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
