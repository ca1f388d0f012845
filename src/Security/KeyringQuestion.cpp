#include "Security/KeyringQuestion.h"

#include "Core/Async/AsyncDeadline.h"
#include "Core/Text/AppText.h"

namespace {

using Kind = APIKeyVaultError::Kind;

/// An open keyring answers much sooner, also when it must be started for that.
constexpr qint64 momentMs = 1'000;
/// Then the user has not seen the question, or does not want to answer it.
constexpr qint64 longestWaitMs = 5 * 60'000;

}  // namespace

KeyringIsClosedError::KeyringIsClosedError()
    : Error(AppText::bilingual(
          u"桌面正在询问存放 API Key 的钱包或密钥环的密码，窗口可能在后面。在那里取消，就不用 AI 整理。",
          u"Your desktop asks, perhaps behind this window, for the password of the wallet or "
          u"keyring with your API key. Cancel there to go on without AI.")) {}

bool isKeyringClosed(const std::exception_ptr& error) noexcept {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const KeyringIsClosedError&) {
        return true;
    } catch (...) {  // NOLINT(bugprone-empty-catch)
    }
    return false;
}

Async<bool> KeyringQuestion::containsAPIKey(LLMAPIKeyScope scope, QUuid asker) {
    if (auto refusal = refusals_.extract(asker)) co_return refusal.mapped().take();
    if (!isAsking_) {
        isAsking_ = true;
        auto answer = co_await AsyncDeadline::run(clock_, momentMs, work_.run(ask(scope)));
        if (!answer.isTimedOut()) co_return answer.take();
    }
    if (isAsking_) waiting_.insert_or_assign(asker, std::move(scope));
    throw KeyringIsClosedError();
}

Async<bool> KeyringQuestion::ask(LLMAPIKeyScope scope) {
    auto outcome = co_await AsyncDeadline::run(clock_, longestWaitMs, vault_.containsAPIKey(scope));
    auto answer = AsyncResult<bool>::of([&outcome] {
        if (outcome.isTimedOut()) throw APIKeyVaultError(Kind::unavailable);
        return outcome.take();
    });
    isAsking_ = false;
    // Whoever waits does so because the user was asked.
    const auto toldToWaiting = AsyncResult<bool>::of([&] {
        try {
            return AsyncResult(answer).take();
        } catch (const APIKeyVaultError& error) {
            if (outcome.isTimedOut() || error.kind() != Kind::unavailable) throw;
            throw APIKeyVaultError(Kind::refused);
        }
    });
    // A keyring may say that there is no key because the user has refused to open it.
    const bool isMissing = !answer.error() && !AsyncResult(answer).take();
    for (const auto& [asker, wanted] : std::exchange(waiting_, {})) {
        if (answer.error() || (isMissing && wanted == scope)) refusals_.insert_or_assign(asker, toldToWaiting);
    }
    Q_EMIT answered();
    co_return answer.take();
}
