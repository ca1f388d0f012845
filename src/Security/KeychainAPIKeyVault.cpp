#include "Security/KeychainAPIKeyVault.h"

#include "Core/Async/NextSignal.h"
#include "Core/Text/AppPersona.h"
#include "Core/Text/Utf8.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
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

/// The library behind the jobs stays with the keyring that it found first, also when that was started anew. To try once
/// more after a failure is no way out: the user may have refused to open the keyring, and would be asked again.
void forgetKeyring() {
    QLibrary library(QStringLiteral("secret-1"), 0);
    if (const auto disconnect = library.resolve("secret_service_disconnect")) disconnect();
}

/// Waits as long as it takes: the user may be asked first.
Async<QDBusMessage> askBus(QDBusMessage question) {
    constexpr int forEver = std::numeric_limits<int>::max();
    QDBusPendingCallWatcher answer(QDBusConnection::sessionBus().asyncCall(question, forEver));
    // Without a bus it has failed already, and tells nobody.
    if (!answer.isFinished()) co_await nextSignal(answer, &QDBusPendingCallWatcher::finished);
    co_return answer.reply();
}

Async<QDBusMessage> askWallet(QString question, QVariantList values = {}) {
    QDBusMessage call =
        QDBusMessage::createMethodCall(QStringLiteral("org.kde.kwalletd5"), QStringLiteral("/modules/kwalletd5"),
                                       QStringLiteral("org.kde.KWallet"), question);
    call.setArguments(values);
    co_return co_await askBus(call);
}

/// Opens KDE's wallet and asks it about the key of this account; nothing when the desktop has another keyring.
///
/// The library could do that, but it gives up while the user reads the pages of the wizard that comes with the first
/// key, and the wallet would name it to the user as `folder`, where it keeps the keys.
Async<std::optional<QVariant>> askOpenWallet(QString question, QString folder, QString account,
                                             QVariantList values = {}) {
    const bool isKDE = qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(u':').contains(u"KDE") &&
                       qEnvironmentVariable("KDE_SESSION_VERSION") == u"5";
    if (!isKDE) co_return std::nullopt;
    const QDBusMessage wallet = co_await askWallet(QStringLiteral("networkWallet"));
    if (wallet.type() != QDBusMessage::ReplyMessage) co_return std::nullopt;

    const QString asker = localizedName(AppPersona::orvel);
    constexpr qlonglong noWindow = 0;
    const QDBusMessage opened =
        co_await askWallet(QStringLiteral("open"), {wallet.arguments().value(0), noWindow, asker});
    const QVariant handle = opened.arguments().value(0);
    if (opened.type() != QDBusMessage::ReplyMessage || handle.toInt() < 0) throw APIKeyVaultError(Kind::unavailable);

    const QDBusMessage answer =
        co_await askWallet(question, QVariantList{handle, folder, account} + values + QVariantList{asker});
    if (answer.type() != QDBusMessage::ReplyMessage) throw APIKeyVaultError(Kind::unavailable);
    co_return answer.arguments().value(0);
}

/// Whether the keyring has a key of this account that can't be read or removed before the user opens it. Does not ask
/// the user. The library behind the jobs takes such a key for none when the user has refused that.
Async<bool> hasClosedKey(QString service, QString account) {
    using Attributes = QMap<QString, QString>;
    qDBusRegisterMetaType<Attributes>();
    QDBusMessage search = QDBusMessage::createMethodCall(
        QStringLiteral("org.freedesktop.secrets"), QStringLiteral("/org/freedesktop/secrets"),
        QStringLiteral("org.freedesktop.Secret.Service"), QStringLiteral("SearchItems"));
    const Attributes attributes{{QStringLiteral("server"), service}, {QStringLiteral("user"), account}};
    search.setArguments({QVariant::fromValue(attributes)});
    const QDBusMessage answer = co_await askBus(search);
    // There is no answer when the keys lie in KDE's wallet, and that has told the truth.
    co_return !qdbus_cast<QList<QDBusObjectPath>>(answer.arguments().value(1)).isEmpty();
}

template <typename MakeJob>
Async<Answer> run(MakeJob makeJob, QString account) {
    forgetKeyring();
    const Answer answer = co_await ask(makeJob, account);
    if (answer.error != QKeychain::NoError && answer.error != QKeychain::EntryNotFound)
        throw APIKeyVaultError(Kind::unavailable);
    co_return answer;
}

/// Asks the user to open the keyring if the key lies in a closed one.
Async<Answer> read(QString service, QString account) {
    const Answer answer = co_await run([service] { return new QKeychain::ReadPasswordJob(service); }, account);
    if (answer.error == QKeychain::EntryNotFound && co_await hasClosedKey(service, account))
        throw APIKeyVaultError(Kind::unavailable);
    co_return answer;
}

}  // namespace

Async<> KeychainAPIKeyVault::storeAPIKey(QString key, LLMAPIKeyScope scope) {
    const auto valid = validatedAPIKey(key);
    if (!valid) throw APIKeyVaultError(Kind::invalidAPIKey);
    const QString account = scope.keychainAccount();
    if (const auto failure = co_await askOpenWallet(QStringLiteral("writePassword"), service_, account, {*valid})) {
        if (failure->toInt() != 0) throw APIKeyVaultError(Kind::unavailable);
        co_return;
    }
    const auto write = [service = service_, key = *valid] {
        auto* const job = new QKeychain::WritePasswordJob(service);
        job->setTextData(key);
        return job;
    };
    co_await run(write, account);
}

Async<std::optional<QString>> KeychainAPIKeyVault::apiKey(LLMAPIKeyScope scope) {
    const QString account = scope.keychainAccount();
    if (const auto type = co_await askOpenWallet(QStringLiteral("entryType"), service_, account)) {
        if (type->toInt() == 0) co_return std::nullopt;
        const auto stored = co_await askOpenWallet(QStringLiteral("readPassword"), service_, account);
        co_return checked(stored.value_or(QVariant()).toString());
    }
    const Answer answer = co_await read(service_, account);
    if (answer.error == QKeychain::EntryNotFound) co_return std::nullopt;
    co_return checked(Text::fromUtf8(answer.key).value_or(QString()));
}

QString KeychainAPIKeyVault::checked(const QString& stored) {
    const auto key = validatedAPIKey(stored);
    if (!key) throw APIKeyVaultError(Kind::invalidStoredValue);
    return *key;
}

Async<> KeychainAPIKeyVault::removeAPIKey(LLMAPIKeyScope scope) {
    const QString account = scope.keychainAccount();
    if (const auto failure = co_await askOpenWallet(QStringLiteral("removeEntry"), service_, account)) {
        constexpr int isMissing = -3;
        if (failure->toInt() != 0 && failure->toInt() != isMissing) throw APIKeyVaultError(Kind::unavailable);
        co_return;
    }
    // Only what is open can be removed, and the library does not tell of the rest.
    if ((co_await read(service_, account)).error == QKeychain::EntryNotFound) co_return;
    co_await run([service = service_] { return new QKeychain::DeletePasswordJob(service); }, account);
    if (co_await hasClosedKey(service_, account)) throw APIKeyVaultError(Kind::unavailable);
}
