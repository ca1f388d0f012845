#include "App/AIDataSharing/AIDataSharingConsentController.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

#include <algorithm>

namespace {

using Kind = AIDataSharingConsentError::Kind;

const QString key = QStringLiteral("intelligence.ai-data-sharing-consent.v1");

struct SavedConsent {
    static constexpr qint64 currentVersion = 3;

    qint64 version = currentVersion;
    std::vector<AIDataSharingRecipient> recipients;

    void describe(JsonMembers& json) {
        json.member("version", version);
        json.member("recipients", recipients);
    }
};

/// What can't be read is no consent.
std::vector<AIDataSharingRecipient> savedRecipients(const Settings& settings) {
    try {
        auto saved = fromJson<SavedConsent>(settings.value<QByteArray>(key).value_or(QByteArray()));
        if (saved.version != SavedConsent::currentVersion) return {};
        std::erase_if(saved.recipients, [](const auto& recipient) { return !recipient.hasSafeEndpoint(); });
        return saved.recipients;
    } catch (const JsonError&) {
        return {};
    }
}

bool contains(const std::vector<AIDataSharingRecipient>& recipients, const AIDataSharingRecipient& recipient) {
    return std::ranges::find(recipients, recipient) != recipients.end();
}

QVariantMap forQml(const AIDataSharingRecipient& recipient) {
    return {{QStringLiteral("description"), recipient.destinationDescription()},
            {QStringLiteral("host"), recipient.endpoint.host(QUrl::FullyEncoded)},
            {QStringLiteral("address"), recipient.address()}};
}

}  // namespace

bool AIDataSharingRecipient::hasSafeEndpoint() const {
    return endpoint.scheme() == u"https" && !endpoint.host().isEmpty() && endpoint.userInfo().isEmpty() &&
           !endpoint.hasQuery() && !endpoint.hasFragment();
}

QString AIDataSharingRecipient::destinationDescription() const {
    return AppText::bilingual(u"%1（%2 兼容接口）", u"%1 (%2-compatible API)",
                              {endpoint.host(QUrl::FullyEncoded), providerName});
}

QString AIDataSharingRecipient::address() const { return endpoint.toString(QUrl::FullyEncoded); }

void AIDataSharingRecipient::describe(JsonMembers& json) {
    QString text = address();
    json.member("providerName", providerName);
    json.member("endpoint", text);
    json.member("isHosted", isHosted);
    if (json.isReading()) endpoint = QUrl(text, QUrl::StrictMode);
}

AIDataSharingConsentController::AIDataSharingConsentController(Settings& settings, Notices& notices)
    : settings_(settings), notices_(notices), authorizedRecipients_(savedRecipients(settings)) {}

Async<AIDataSharingUploadLease> AIDataSharingConsentController::authorizeForUpload(AIDataSharingRecipient recipient) {
    const std::stop_token revocation = revocation_.get_token();
    if (!recipient.hasSafeEndpoint()) throw AIDataSharingConsentError(Kind::invalidDestination);
    if (!contains(authorizedRecipients_, recipient)) {
        if (contains(declinedRecipients_, recipient)) throw AIDataSharingConsentError(Kind::declined);
        if (!co_await ask(recipient)) throw AIDataSharingConsentError(Kind::declined);
    }
    const AIDataSharingUploadLease lease(revocation);
    lease.checkBeforeSend();
    co_return lease;
}

/// Those who want to know the same share one question.
Async<bool> AIDataSharingConsentController::ask(AIDataSharingRecipient recipient) {
    const auto isSame = [&](const Question& question) {
        return question.recipient == recipient && !question.revocation.stop_requested();
    };
    auto question = std::ranges::find_if(questions_, isSame);
    if (question == questions_.end()) {
        questions_.push_back({.recipient = recipient, .revocation = revocation_.get_token()});
        question = std::prev(questions_.end());
        if (questions_.size() == 1) Q_EMIT questionChanged();
    }
    co_return co_await question->waiting.emplace_back().future();
}

void AIDataSharingConsentController::answer(bool isSharing) {
    if (questions_.empty()) return;
    const Question question = std::move(questions_.front());
    questions_.pop_front();
    if (question.revocation.stop_requested()) {
        isSharing = false;
    } else if (isSharing) {
        approve(question.recipient);
    } else {
        declinedRecipients_.push_back(question.recipient);
    }
    for (const Promise<bool>& waiting : question.waiting) waiting.resolve(isSharing);
    Q_EMIT questionChanged();
}

void AIDataSharingConsentController::approve(const AIDataSharingRecipient& recipient) {
    authorizedRecipients_.push_back(recipient);
    // If it can't be stored, it holds until the application ends.
    ignoringErrors([&] { settings_.set(key, writeJson(toJson(SavedConsent{.recipients = authorizedRecipients_}))); });
    Q_EMIT recipientsChanged();
}

void AIDataSharingConsentController::revokeAll() {
    revocation_.request_stop();
    revocation_ = {};
    declinedRecipients_.insert(declinedRecipients_.end(), authorizedRecipients_.begin(), authorizedRecipients_.end());
    authorizedRecipients_.clear();
    Q_EMIT recipientsChanged();
    try {
        settings_.remove(key);
    } catch (const Error&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"撤回只在本次运行中有效", u"Consent Is Withdrawn Only Until You Quit"));
    }
}

QString AIDataSharingConsentController::waitingMessage() const {
    return isAsking() ? AppText::bilingual(u"等待你的许可", u"Waiting for your permission") : QString();
}

QVariantMap AIDataSharingConsentController::askedRecipient() const {
    return questions_.empty() ? QVariantMap() : forQml(questions_.front().recipient);
}

QVariantList AIDataSharingConsentController::recipients() const {
    QVariantList list;
    for (const AIDataSharingRecipient& recipient : authorizedRecipients_) list.push_back(forQml(recipient));
    return list;
}
