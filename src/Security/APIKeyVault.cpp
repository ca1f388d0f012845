#include "Security/APIKeyVault.h"

#include "Core/Text/AppText.h"
#include "Core/Text/CodePoints.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

namespace {

QString textOf(APIKeyVaultError::Kind kind) {
    using enum APIKeyVaultError::Kind;
    switch (kind) {
        case invalidAPIKey:
            return AppText::bilingual(u"API Key 为空或格式不正确。", u"The API key is empty or invalid.");
        case unavailable:
        case refused:
            return AppText::bilingual(
                u"无法访问 Keychain（钥匙串）中的 API Key。请确认 GNOME Keyring 或 KDE 钱包已安装并解锁。",
                u"The API key could not be accessed in macOS Keychain. Check that GNOME Keyring or KDE's wallet is "
                u"installed and unlocked.");
        case invalidStoredValue:
            return AppText::bilingual(u"无法读取 Keychain（钥匙串）中保存的 API Key。",
                                      u"The API key stored in macOS Keychain is unreadable.");
    }
    Q_UNREACHABLE();
}

}  // namespace

APIKeyVaultError::APIKeyVaultError(Kind kind) : Error(textOf(kind)), kind_(kind) {}

Async<bool> APIKeyVaultProtocol::containsAPIKey(LLMAPIKeyScope scope) {
    co_return (co_await apiKey(std::move(scope))).has_value();
}

std::optional<QString> APIKeyVaultProtocol::validatedAPIKey(const QString& text) {
    constexpr qsizetype longestKey = 8192;
    const QString key = Text::trimmed(text);
    const bool isKey =
        !key.isEmpty() && key.toUtf8().size() <= longestKey && std::ranges::none_of(key.toUcs4(), Text::isControl);
    return isKey ? std::optional(key) : std::nullopt;
}
