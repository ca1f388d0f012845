#include "App/AIDataSharing/ConsentAwareLLMProviderClient.h"
#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/InMemoryAPIKeyVault.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::HasSubstr;

namespace {

const QString key = u"intelligence.ai-data-sharing-consent.v1"_s;
const std::string declined = AIDataSharingConsentError(AIDataSharingConsentError::Kind::declined).what();
const std::string invalidDestination =
    AIDataSharingConsentError(AIDataSharingConsentError::Kind::invalidDestination).what();

class AIDataSharingConsentTest : public testing::Test {
  protected:
    /// A request on its way: "waiting", "allowed" or the reason against it.
    struct Request {
        std::string state = "waiting";
        AsyncScope work;
    };
    std::unique_ptr<Request> ask(const AIDataSharingRecipient& recipient) {
        auto request = std::make_unique<Request>();
        request->work.start([&consent = *consent_, &state = request->state, recipient]() -> Async<> {
            const auto error = (co_await consent.authorizeForUpload(recipient).result()).error();
            state = error ? messageOf(error).toStdString() : "allowed";
        });
        runPendingEvents();
        return request;
    }
    void answer(bool isSharing) {
        consent_->answer(isSharing);
        runPendingEvents();
    }
    void restart() { consent_ = std::make_unique<AIDataSharingConsentController>(settings_, notices_); }

    const AIDataSharingRecipient openAI_{u"OpenAI"_s, QUrl(u"https://api.openai.com/v1"_s)};
    const AIDataSharingRecipient other_{u"OpenAI"_s, QUrl(u"https://api.openai.com/v1/"_s)};
    const TemporaryFolder folder_;
    Settings settings_{folder_.path("settings")};
    Notices notices_;
    std::unique_ptr<AIDataSharingConsentController> consent_ =
        std::make_unique<AIDataSharingConsentController>(settings_, notices_);
};

}  // namespace

TEST_F(AIDataSharingConsentTest, AsksOnceForEachRecipient) {
    const auto first = ask(openAI_);
    const auto second = ask(openAI_);
    const auto third = ask(other_);
    EXPECT_EQ(consent_->askedRecipient().value(u"description"_s).toString(), u"api.openai.com (OpenAI-compatible API)");
    EXPECT_EQ(consent_->askedRecipient().value(u"address"_s).toString(), u"https://api.openai.com/v1");
    answer(true);
    EXPECT_EQ(first->state, "allowed");
    EXPECT_EQ(second->state, "allowed");
    EXPECT_EQ(third->state, "waiting");
    EXPECT_EQ(consent_->askedRecipient().value(u"address"_s).toString(), u"https://api.openai.com/v1/");
    answer(false);
    EXPECT_EQ(third->state, declined);
    EXPECT_FALSE(consent_->isAsking());

    EXPECT_EQ(ask(openAI_)->state, "allowed");
    EXPECT_EQ(ask(other_)->state, declined) << "a refusal holds until the application ends";
    restart();
    EXPECT_EQ(ask(openAI_)->state, "allowed");
    EXPECT_EQ(ask(other_)->state, "waiting");
}

TEST_F(AIDataSharingConsentTest, WithdrawsConsentAlsoFromAnOpenQuestion) {
    const auto first = ask(openAI_);
    answer(true);
    const auto open = ask(other_);
    consent_->revokeAll();
    EXPECT_EQ(settings_.value<QByteArray>(key), std::nullopt);
    const auto later = ask(other_);
    answer(true);
    EXPECT_EQ(open->state, declined);
    EXPECT_EQ(later->state, "waiting") << "it is asked anew";
    answer(true);
    EXPECT_EQ(later->state, "allowed");
    EXPECT_EQ(ask(openAI_)->state, declined);
    consent_->forgetRefusals();
    const auto answered = ask(openAI_);
    EXPECT_EQ(answered->state, "waiting");
    consent_->answer(true);
    consent_->revokeAll();
    runPendingEvents();
    EXPECT_EQ(answered->state, declined);
}

TEST_F(AIDataSharingConsentTest, NeverTrustsAnUnsafeAddress) {
    for (const QString& address :
         {u"http://h/v1"_s, u"https:///v1"_s, u"https://me@h/"_s, u"https://h/?a"_s, u"https://h/#a"_s}) {
        EXPECT_EQ(ask({u"OpenAI"_s, QUrl(address)})->state, invalidDestination) << address.toStdString();
    }
    const QByteArray good = R"({"providerName":"OpenAI","endpoint":"https://api.openai.com/v1","isHosted":false})";
    const QByteArray unsafe = R"({"providerName":"OpenAI","endpoint":"http://api.openai.com/v1","isHosted":false})";
    const std::vector<std::pair<QByteArray, std::size_t>> cases{
        {R"({"version":3,"recipients":[)" + unsafe + ',' + good + "]}", 1},
        {R"({"version":2,"recipients":[)" + good + "]}", 0},
        {R"({"version":3,"recipients":[{"providerName":"OpenAI","endpoint":"https://h"}]})", 0},
        {"{", 0},
    };
    for (const auto& [stored, recipients] : cases) {
        settings_.set(key, stored);
        restart();
        EXPECT_EQ(consent_->authorizedRecipients().size(), recipients) << stored.toStdString();
    }
}

/// Against a real server that never answers.
TEST_F(AIDataSharingConsentTest, EndsAnUploadWithTheConsent) {
    SecureServer server;
    FakeClock clock;
    LLMHTTPTransport transport(clock);
    InMemoryAPIKeyVault vault;
    LLMProviderClient plain(vault, transport);
    ConsentAwareLLMProviderClient client(*consent_, plain);
    const LLMResolvedModelConfiguration model{u"m"_s, u"M"_s, LLMProvider::zhipu, QUrl(server.address(u"/v1"_s))};
    vault.keys[model.keyScope().keychainAccount()] = u"key"_s;
    const LLMStructuredTextRequest request{.systemPrompt = u"s"_s,
                                           .userPrompt = u"u"_s,
                                           .schemaName = u"n"_s,
                                           .responseSchema = JSONValue::Object{},
                                           .maxOutputTokens = 1};
    std::exception_ptr failure;
    AsyncScope work;
    const auto start = [&] {
        server.answer({});
        work.start(
            [&]() -> Async<> { failure = (co_await client.generateStructuredText(model, request).result()).error(); });
        runPendingEvents();
    };

    start();
    EXPECT_THAT(consent_->askedRecipient().value(u"description"_s).toString().toStdString(), HasSubstr("GLM · 智谱"));
    EXPECT_TRUE(server.requests().empty()) << "nothing before consent";
    consent_->answer(true);
    waitUntil([&] { return server.requests().size() == 1; });
    EXPECT_FALSE(failure);
    consent_->revokeAll();
    waitUntil([&] { return failure != nullptr; });
    EXPECT_EQ(messageOf(failure).toStdString(), declined);

    consent_->forgetRefusals();
    start();
    consent_->answer(true);
    waitUntil([&] { return server.requests().size() == 2; });
    std::stop_source pause;
    failure = nullptr;
    AsyncScope paused;
    server.answer({});
    paused.start([&]() -> Async<> {
        failure =
            (co_await untilStopped(pause.get_token(), client.generateStructuredText(model, request)).result()).error();
    });
    waitUntil([&] { return server.requests().size() == 3; });
    pause.request_stop();
    waitUntil([&] { return failure != nullptr; });
    EXPECT_THROW(std::rethrow_exception(failure), CancelledError) << "paused, not out of reach";
}
