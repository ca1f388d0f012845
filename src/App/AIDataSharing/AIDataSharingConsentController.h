#pragma once

#include "App/Notices.h"
#include "Core/Async/Promise.h"
#include "Intelligence/Requests/AIDataSharingUploadLease.h"
#include "Platform/Settings.h"

#include <QUrl>

#include <deque>

class JsonMembers;

/// Who receives the text: a provider at one address.
struct AIDataSharingRecipient {
    QString providerName;
    QUrl endpoint;
    bool isHosted = false;  ///< part of what is stored; no recipient is

    /// Whether it is encrypted and names its host and nothing else.
    bool hasSafeEndpoint() const;
    /// The host first, as a look-alike of a known provider must show.
    QString destinationDescription() const;
    /// The whole address, in the form in which it is used.
    QString address() const;

    bool operator==(const AIDataSharingRecipient&) const = default;
    void describe(JsonMembers& json);
};

/// Decides whether recorded text may leave this computer. Every recipient needs the user's consent once; it lasts until
/// the user withdraws it. A refusal lasts until the application ends. For the interface thread.
class AIDataSharingConsentController final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// Whether the user is asked now.
    Q_PROPERTY(bool isAsking READ isAsking NOTIFY questionChanged)
    /// What is said of the work that waits for the answer; empty when the user isn't asked.
    Q_PROPERTY(QString waitingMessage READ waitingMessage NOTIFY questionChanged)
    /// The one that the question is about: an object with `description`, `host` and `address`.
    Q_PROPERTY(QVariantMap askedRecipient READ askedRecipient NOTIFY questionChanged)
    /// Those who may receive text: a list of such objects.
    Q_PROPERTY(QVariantList recipients READ recipients NOTIFY recipientsChanged)

  public:
    AIDataSharingConsentController(Settings& settings, Notices& notices);

    /// Asks the user if need be. Throws AIDataSharingConsentError.
    Async<AIDataSharingUploadLease> authorizeForUpload(AIDataSharingRecipient recipient);

    /// The user's answer to the question.
    Q_INVOKABLE void answer(bool isSharing);
    /// Withdraws every consent and ends the uploads that are under way.
    Q_INVOKABLE void revokeAll();
    /// Before something that the user has just asked for: refusals no longer count.
    void forgetRefusals() { declinedRecipients_.clear(); }

    const std::vector<AIDataSharingRecipient>& authorizedRecipients() const { return authorizedRecipients_; }
    bool isAsking() const { return !questions_.empty(); }
    QString waitingMessage() const;
    QVariantMap askedRecipient() const;
    QVariantList recipients() const;

  Q_SIGNALS:
    void questionChanged();
    void recipientsChanged();

  private:
    struct Question {
        AIDataSharingRecipient recipient;
        std::stop_token revocation;  ///< a consent withdrawn since it was asked is not given by its answer
        std::vector<Promise<bool>> waiting;
    };

    Async<bool> ask(AIDataSharingRecipient recipient);
    void approve(const AIDataSharingRecipient& recipient);

    Settings& settings_;
    Notices& notices_;
    std::vector<AIDataSharingRecipient> authorizedRecipients_;
    std::vector<AIDataSharingRecipient> declinedRecipients_;
    std::deque<Question> questions_;  ///< the first one is shown
    std::stop_source revocation_;
};
