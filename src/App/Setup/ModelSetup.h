#pragma once

#include "App/AIDataSharing/AIDataSharingConsentController.h"
#include "Intelligence/Catalog/ModelCatalogRefresh.h"
#include "Intelligence/Catalog/ModelConfigurationStore.h"
#include "Intelligence/Requests/LLMStructuredTextRequest.h"
#include "Security/APIKeyVault.h"

/// The language model that organises recordings: the user chooses it, gives the key for it and tries it out. For the
/// interface thread.
class ModelSetup final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// The chosen model; empty without one.
    Q_PROPERTY(QString configuredLLMModelID READ configuredLLMModelID NOTIFY changed)
    Q_PROPERTY(bool hasConfiguredLLMAPIKey READ hasConfiguredLLMAPIKey NOTIFY changed)
    /// How the last thing that the user did here went.
    Q_PROPERTY(QString llmConfigurationMessage READ llmConfigurationMessage NOTIFY changed)
    Q_PROPERTY(bool isFailureMessage READ isFailureMessage NOTIFY changed)
    /// The keyring is at work, or waits for the user's password.
    Q_PROPERTY(bool isChangingLLMConfiguration READ isChangingLLMConfiguration NOTIFY changed)
    Q_PROPERTY(bool isTestingLLMConfiguration READ isTestingLLMConfiguration NOTIFY changed)
    /// Whether a task can be organised by the model now, and what to tell the user about it
    Q_PROPERTY(bool hasSemanticTaskDraftSource READ hasSemanticTaskDraftSource NOTIFY changed)
    Q_PROPERTY(QString semanticTaskDraftSourceMessage READ semanticTaskDraftSourceMessage NOTIFY changed)
    Q_PROPERTY(bool canGenerateSemanticTaskDraft READ canGenerateSemanticTaskDraft NOTIFY changed)
    /// By their names
    Q_PROPERTY(QStringList providers READ providers CONSTANT)
    /// Those that can be chosen: objects with `id`, `name` and `provider`.
    Q_PROPERTY(QVariantList models READ models NOTIFY modelCatalogChanged)
    Q_PROPERTY(bool isRefreshingModelCatalog READ isRefreshingModelCatalog NOTIFY modelCatalogChanged)
    Q_PROPERTY(QString modelCatalogMessage READ modelCatalogMessage NOTIFY modelCatalogChanged)

  public:
    struct Services {
        LLMModelCatalog& catalog;
        ModelConfigurationStore& store;
        APIKeyVaultProtocol& vault;
        LLMProviderClientProtocol& client;
        AIDataSharingConsentController& consent;
        ModelCatalogRefresh& catalogRefresh;
    };
    explicit ModelSetup(const Services& services);

    /// These three do nothing while one of them is at work.
    Q_INVOKABLE void refreshLLMConfigurationStatus();
    /// Emits `saved` when the key lies in the keyring and the choice is stored.
    Q_INVOKABLE void saveLLMConfiguration(const QString& modelID, const QString& apiKey);
    Q_INVOKABLE void removeLLMConfiguration();

    /// Asks the model for the shortest answer there is, after the user's consent.
    Q_INVOKABLE void testLLMConfiguration();
    Q_INVOKABLE void refreshModelCatalog();

    /// Whether a task can be organised by the model now, and what to tell the user about it.
    bool hasSemanticTaskDraftSource() const { return hasKey_ && configured_; }
    QString semanticTaskDraftSourceMessage() const;
    bool canGenerateSemanticTaskDraft() const { return hasSemanticTaskDraftSource() && !isTesting_; }

    QString configuredLLMModelID() const { return configured_ ? configured_->modelID : QString(); }
    bool hasConfiguredLLMAPIKey() const { return hasKey_; }
    const QString& llmConfigurationMessage() const { return message_; }
    bool isFailureMessage() const { return isFailure_; }
    bool isChangingLLMConfiguration() const { return isChanging_; }
    bool isTestingLLMConfiguration() const { return isTesting_; }
    static QStringList providers();
    QVariantList models() const;
    bool isRefreshingModelCatalog() const { return isRefreshingCatalog_; }
    const QString& modelCatalogMessage() const { return catalogMessage_; }

  Q_SIGNALS:
    void changed();
    void saved();
    void modelCatalogChanged();

  private:
    std::optional<LLMResolvedModelConfiguration> storedModel() const;
    Async<> readStatus();
    Async<> save(QString modelID, QString apiKey);
    Async<> remove();
    Async<> test();
    Async<> refreshCatalog();

    /// What the user is told when it fails; "%1" stands for the reason.
    struct Failure {
        QStringView chinese;
        QStringView english;
    };
    void change(Async<> work, Failure failure);
    Async<> finish(Async<> work, Failure failure);
    Async<std::optional<QString>> replacedKey(LLMAPIKeyScope scope);
    Async<> restoreKey(LLMAPIKeyScope scope, std::optional<QString> key);
    std::optional<LLMAPIKeyScope> storedKeyScope() const;
    void configure(const std::optional<LLMResolvedModelConfiguration>& model, bool hasKey);
    void tell(const QString& message, bool isFailure = false);

    Services services_;
    std::optional<LLMResolvedModelConfiguration> configured_;
    bool hasKey_ = false;
    QString message_;
    bool isFailure_ = false;
    bool isChanging_ = false;
    bool isTesting_ = false;
    bool isRefreshingCatalog_ = false;
    QString catalogMessage_;
    AsyncScope work_;
};
