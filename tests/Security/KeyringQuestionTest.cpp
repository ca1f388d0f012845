#include "Security/KeyringQuestion.h"
#include "Support/FakeClock.h"
#include "Support/InMemoryAPIKeyVault.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

TEST(KeyringQuestionTest, AQuestionThatNobodyAnswersEnds) {
    const LLMAPIKeyScope scope{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    const QUuid asker = QUuid::createUuid();
    FakeClock clock;
    InMemoryAPIKeyVault vault;
    Promise<> password;
    vault.whileReading = [&] { return password.future(); };
    KeyringQuestion keyring(clock, vault);
    int answerCount = 0;
    QObject::connect(&keyring, &KeyringQuestion::answered, [&] { ++answerCount; });

    AsyncScope work;
    bool isClosed = false;
    work.start([&]() -> Async<> {
        isClosed = isKeyringClosed((co_await keyring.containsAPIKey(scope, asker).result()).error());
    });
    clock.advance(2s);
    EXPECT_TRUE(isClosed);
    clock.advance(2min);
    EXPECT_TRUE(keyring.isAsking()) << "careful people need a minute";
    clock.advance(1h);
    EXPECT_FALSE(keyring.isAsking());
    EXPECT_EQ(answerCount, 1);
    password.resolve();  // too late, which does no harm
    runPendingEvents();
    EXPECT_EQ(answerCount, 1);
    EXPECT_THROW(runAsync(keyring.containsAPIKey(scope, asker)), APIKeyVaultError);

    vault.whileReading = {};
    EXPECT_FALSE(runAsync(keyring.containsAPIKey(scope, asker))) << "a later attempt asks anew";
}

TEST(KeyringQuestionTest, WhoHasWaitedLearnsWithoutAnotherQuestionThatThereIsNoKey) {
    const LLMAPIKeyScope scope{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    const LLMAPIKeyScope other{LLMProvider::qwen, QUrl(u"https://example.com/v2"_s)};
    const QUuid asker = QUuid::createUuid();
    const QUuid otherAsker = QUuid::createUuid();
    FakeClock clock;
    InMemoryAPIKeyVault vault;
    vault.keys[other.keychainAccount()] = u"key"_s;
    Promise<> password;
    int questionCount = 0;
    vault.whileReading = [&] {
        ++questionCount;
        return password.future();
    };
    KeyringQuestion keyring(clock, vault);
    AsyncScope work;
    work.start([&]() -> Async<> { co_await keyring.containsAPIKey(scope, asker).result(); });
    clock.advance(2s);
    EXPECT_THROW(runAsync(keyring.containsAPIKey(other, otherAsker)), KeyringIsClosedError);
    password.resolve();
    runPendingEvents();
    ASSERT_FALSE(keyring.isAsking());

    EXPECT_FALSE(runAsync(keyring.containsAPIKey(scope, asker)));
    EXPECT_EQ(questionCount, 1);
    EXPECT_TRUE(runAsync(keyring.containsAPIKey(other, otherAsker))) << "that was not the question";
}
