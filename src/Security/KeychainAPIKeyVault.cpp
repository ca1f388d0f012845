#include "Security/KeychainAPIKeyVault.h"

#include "Core/Async/Promise.h"
#include "Core/Text/Utf8.h"

#include <qt6keychain/keychain.h>

namespace {

using Kind = APIKeyVaultError::Kind;

/// Runs the job to its end and gives what `result` finds in it. The job deletes itself: the keyring may still answer
/// when nobody waits any more.
template <typename Job, typename Result>
auto run(Job& job, const QString& account, Result result) {
    const Promise<std::invoke_result_t<Result, const Job&>> answer;
    auto future = answer.future();
    job.setKey(account);
    QObject::connect(&job, &QKeychain::Job::finished, &job, [&job, answer, result] {
        answer.settle(AsyncResult<std::invoke_result_t<Result, const Job&>>::of([&] { return result(job); }));
    });
    job.start();
    return future;
}

void check(const QKeychain::Job& job) {
    if (job.error() != QKeychain::NoError && job.error() != QKeychain::EntryNotFound) {
        throw APIKeyVaultError(Kind::unavailable);
    }
}

}  // namespace

Async<> KeychainAPIKeyVault::storeAPIKey(QString key, LLMAPIKeyScope scope) {
    const auto valid = validatedAPIKey(key);
    if (!valid) throw APIKeyVaultError(Kind::invalidAPIKey);
    auto* const job = new QKeychain::WritePasswordJob(service_);
    job->setTextData(*valid);
    co_await run(*job, scope.keychainAccount(), check);
}

Async<std::optional<QString>> KeychainAPIKeyVault::apiKey(LLMAPIKeyScope scope) {
    const auto read = [](const QKeychain::ReadPasswordJob& job) -> std::optional<QByteArray> {
        check(job);
        return job.error() == QKeychain::NoError ? std::optional(job.binaryData()) : std::nullopt;
    };
    const auto bytes = co_await run(*new QKeychain::ReadPasswordJob(service_), scope.keychainAccount(), read);
    if (!bytes) co_return std::nullopt;
    const auto text = Text::fromUtf8(*bytes);
    auto key = text ? validatedAPIKey(*text) : std::nullopt;
    if (!key) throw APIKeyVaultError(Kind::invalidStoredValue);
    co_return key;
}

Async<> KeychainAPIKeyVault::removeAPIKey(LLMAPIKeyScope scope) {
    co_await run(*new QKeychain::DeletePasswordJob(service_), scope.keychainAccount(), check);
}
