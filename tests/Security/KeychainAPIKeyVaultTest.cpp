#include "Security/KeychainAPIKeyVault.h"
#include "Support/FailureText.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(KeychainAPIKeyVaultTest, StoresNothingWithoutAKeyring) {
    const TemporaryFolder home;
    qputenv("HOME", home.path().toUtf8());
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"}) qunsetenv(folder);
    qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nonexistent");

    const LLMAPIKeyScope scope{LLMProvider::qwen, QUrl(u"https://example.com/v1"_s)};
    KeychainAPIKeyVault vault;
    const QString unavailable =
        u"The API key could not be accessed in macOS Keychain. Check that GNOME Keyring or KDE's wallet is installed and unlocked."_s;
    EXPECT_EQ(failureTextOf([&] { runAsync(vault.storeAPIKey(u"key"_s, scope)); }), unavailable);
    EXPECT_EQ(failureTextOf([&] { runAsync(vault.apiKey(scope)); }), unavailable);
    EXPECT_THAT(home.snapshot(), testing::IsEmpty());
}
