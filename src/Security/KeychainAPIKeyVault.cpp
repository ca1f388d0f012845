#include "Security/KeychainAPIKeyVault.h"

#include "Core/Async/Promise.h"
#include "Core/Text/Utf8.h"

#include <QLibrary>
#include <qt6keychain/keychain.h>

namespace {

using Kind = APIKeyVaultError::Kind;

struct Answer {
    QKeychain::Error error = QKeychain::NoError;
    QByteArray key;
};

/// Runs the job to its end. It deletes itself: the keyring may still answer when nobody waits any more.
template <typename MakeJob>
Async<Answer> ask(MakeJob& makeJob, const QString& account) {
    auto* const job = makeJob();
    const Promise<Answer> answer;
    job->setKey(account);
    QObject::connect(job, &QKeychain::Job::finished, job, [job, answer] {
        Answer result{.error = job->error()};
        if constexpr (requires { job->binaryData(); }) result.key = job->binaryData();
        answer.resolve(result);
    });
    job->start();
    return answer.future();
}

/// The library behind the jobs stays with the keyring that it found first, also when that was started anew.
void forgetKeyring() {
    QLibrary library(QStringLiteral("secret-1"), 0);
    if (const auto disconnect = library.resolve("secret_service_disconnect")) disconnect();
}

/// Asks once more when the keyring did not answer: its own first questions to the user may take longer than a call may
/// last.
template <typename MakeJob>
Async<Answer> run(MakeJob makeJob, QString account) {
    Answer answer = co_await ask(makeJob, account);
    if (answer.error == QKeychain::OtherError) {
        forgetKeyring();
        answer = co_await ask(makeJob, account);
    }
    if (answer.error != QKeychain::NoError && answer.error != QKeychain::EntryNotFound)
        throw APIKeyVaultError(Kind::unavailable);
    co_return answer;
}

}  // namespace

Async<> KeychainAPIKeyVault::storeAPIKey(QString key, LLMAPIKeyScope scope) {
    const auto valid = validatedAPIKey(key);
    if (!valid) throw APIKeyVaultError(Kind::invalidAPIKey);
    const auto write = [service = service_, key = *valid] {
        auto* const job = new QKeychain::WritePasswordJob(service);
        job->setTextData(key);
        return job;
    };
    co_await run(write, scope.keychainAccount());
}

Async<std::optional<QString>> KeychainAPIKeyVault::apiKey(LLMAPIKeyScope scope) {
    const Answer answer =
        co_await run([service = service_] { return new QKeychain::ReadPasswordJob(service); }, scope.keychainAccount());
    if (answer.error == QKeychain::EntryNotFound) co_return std::nullopt;
    const auto text = Text::fromUtf8(answer.key);
    auto key = text ? validatedAPIKey(*text) : std::nullopt;
    if (!key) throw APIKeyVaultError(Kind::invalidStoredValue);
    co_return key;
}

Async<> KeychainAPIKeyVault::removeAPIKey(LLMAPIKeyScope scope) {
    co_await run([service = service_] { return new QKeychain::DeletePasswordJob(service); }, scope.keychainAccount());
}
