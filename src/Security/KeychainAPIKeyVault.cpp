#include "Security/KeychainAPIKeyVault.h"

#include "Core/Async/NextSignal.h"
#include "Core/Text/Utf8.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QLibrary>
#include <qt6keychain/keychain.h>

#include <limits>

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

Async<QDBusMessage> askWallet(QString question, QVariantList values = {}) {
    QDBusMessage call =
        QDBusMessage::createMethodCall(QStringLiteral("org.kde.kwalletd5"), QStringLiteral("/modules/kwalletd5"),
                                       QStringLiteral("org.kde.KWallet"), question);
    call.setArguments(values);
    constexpr int forEver = std::numeric_limits<int>::max();
    QDBusPendingCallWatcher answer(QDBusConnection::sessionBus().asyncCall(call, forEver));
    // Without a bus it has failed already, and tells nobody.
    if (!answer.isFinished()) co_await nextSignal(answer, &QDBusPendingCallWatcher::finished);
    co_return answer.reply();
}

/// Waits for the user, who may read all pages of the wizard that comes with the first key. The library would give up
/// meanwhile. It finds the wallet open when it asks by the same name.
Async<> openWallet(QString name) {
    if (!qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(u':').contains(u"KDE")) co_return;
    const QDBusMessage wallet = co_await askWallet(QStringLiteral("networkWallet"));
    if (wallet.type() != QDBusMessage::ReplyMessage) co_return;  // the desktop has another keyring
    constexpr qlonglong noWindow = 0;
    const QDBusMessage opened =
        co_await askWallet(QStringLiteral("open"), {wallet.arguments().value(0), noWindow, name});
    const bool isRefused = opened.type() == QDBusMessage::ReplyMessage && opened.arguments().value(0).toInt() < 0;
    if (isRefused) throw APIKeyVaultError(Kind::unavailable);
}

/// Asks once more when the keyring did not answer: it may have been started anew.
template <typename MakeJob>
Async<Answer> run(QString service, MakeJob makeJob, QString account) {
    co_await openWallet(service);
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
    co_await run(service_, write, scope.keychainAccount());
}

Async<std::optional<QString>> KeychainAPIKeyVault::apiKey(LLMAPIKeyScope scope) {
    const auto read = [service = service_] { return new QKeychain::ReadPasswordJob(service); };
    const Answer answer = co_await run(service_, read, scope.keychainAccount());
    if (answer.error == QKeychain::EntryNotFound) co_return std::nullopt;
    const auto text = Text::fromUtf8(answer.key);
    auto key = text ? validatedAPIKey(*text) : std::nullopt;
    if (!key) throw APIKeyVaultError(Kind::invalidStoredValue);
    co_return key;
}

Async<> KeychainAPIKeyVault::removeAPIKey(LLMAPIKeyScope scope) {
    const auto remove = [service = service_] { return new QKeychain::DeletePasswordJob(service); };
    co_await run(service_, remove, scope.keychainAccount());
}
