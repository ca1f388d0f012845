#include "Network/LLMHTTPTransport.h"
#include "Network/LLMHTTPTransportError.h"
#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Kind = LLMHTTPTransportError::Kind;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr qint64 mostBytes = 2 << 20;

class LLMHTTPTransportTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { server_ = std::make_unique<SecureServer>(); }
    static void TearDownTestSuite() { server_.reset(); }

    LLMHTTPRequest post(const QString& url = server_->address(u"/v1/messages"_s)) const {
        return {.url = QUrl(url),
                .headers = {{"Content-Type", "application/json"}, {"x-api-key", "secret"}},
                .body = "{\"question\":1}"};
    }
    LLMHTTPResponse send(LLMHTTPRequest request) {
        return runAsync(transport_.send(std::move(request), mostBytes, 60'000));
    }
    std::optional<Kind> failureOf(LLMHTTPRequest request) {
        try {
            send(std::move(request));
        } catch (const LLMHTTPTransportError& error) {
            return error.kind();
        }
        return std::nullopt;
    }

    static inline std::unique_ptr<SecureServer> server_;

    FakeClock clock_;
    LLMHTTPTransport transport_{clock_};
};

}  // namespace

TEST_F(LLMHTTPTransportTest, GivesEveryStatusWithItsContent) {
    for (const auto& [status, code] : std::map<QByteArray, int>{{"200 OK", 200}, {"401 No", 401}, {"503 Busy", 503}}) {
        server_->answer(httpAnswer(status, "content", "Set-Cookie: track=1\r\n"));
        const LLMHTTPResponse response = send(post());
        EXPECT_EQ(response.statusCode, code);
        EXPECT_EQ(response.body, "content");
        const std::string request = server_->requests().back().toStdString();
        EXPECT_THAT(request, HasSubstr("POST /v1/messages HTTP/1.1\r\n"));
        EXPECT_THAT(request, HasSubstr("x-api-key: secret\r\n"));
        EXPECT_THAT(request, HasSubstr("\r\n\r\n{\"question\":1}"));
        EXPECT_THAT(request, Not(HasSubstr("track"))) << "no cookies";
    }
}

TEST_F(LLMHTTPTransportTest, ReadsNoMoreThanAllowed) {
    const QByteArray unannounced = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n";
    server_->answer(unannounced + QByteArray(mostBytes, 'x'));
    EXPECT_EQ(send(post()).body.size(), mostBytes);
    server_->answer(unannounced + QByteArray(mostBytes + 1, 'x'));
    EXPECT_EQ(failureOf(post()), Kind::responseTooLarge);
    server_->answer(httpAnswer("200 OK", "x", {}, mostBytes + 1));
    EXPECT_EQ(failureOf(post()), Kind::responseTooLarge);
}

TEST_F(LLMHTTPTransportTest, TellsWhenThereIsNoWholeAnswer) {
    server_->answer(httpAnswer("200 OK", "half", {}, 100));
    EXPECT_EQ(failureOf(post()), Kind::interrupted);
    EXPECT_EQ(failureOf(post(u"https://127.0.0.1:1/"_s)), Kind::interrupted) << "nobody there";

    const std::size_t before = server_->requests().size();
    const QString address = server_->address(u"/"_s);
    EXPECT_EQ(failureOf(post(QString(address).replace(u"localhost"_s, u"127.0.0.1"_s))), Kind::interrupted)
        << "a certificate for another name";
    EXPECT_EQ(failureOf(post(QString(address).replace(u"https"_s, u"http"_s))), Kind::interrupted) << "unencrypted";
    EXPECT_EQ(server_->requests().size(), before) << "and the key went to neither";
}

TEST_F(LLMHTTPTransportTest, SendsNothingTwiceToAServerThatHangsUp) {
    for (const qsizetype bytes : {qsizetype(14), qsizetype(3 << 20)}) {
        const std::size_t before = server_->requests().size();
        LLMHTTPRequest request = post();
        request.body = QByteArray(bytes, 'q');
        EXPECT_EQ(failureOf(request), Kind::interrupted);
        ASSERT_EQ(server_->requests().size(), before + 1) << "and it has asked to be paid for each";
        EXPECT_TRUE(server_->requests().back().endsWith("\r\n\r\n" + *request.body));
        EXPECT_THAT(server_->requests().back().toStdString(), HasSubstr("\r\nConnection: close\r\n"));
    }
}

TEST_F(LLMHTTPTransportTest, GivesUpInTime) {
    server_->answer({});
    std::exception_ptr failure;
    AsyncScope scope;
    scope.start([&]() -> Async<> { failure = (co_await transport_.send(post(), mostBytes, 60'000).result()).error(); });
    waitUntil([&] { return server_->unusedAnswers() == 0; });
    clock_.advance(59s);
    EXPECT_FALSE(failure);
    clock_.advance(1s);
    ASSERT_TRUE(failure);
    EXPECT_EQ(messageOf(failure), LLMHTTPTransportError(Kind::timedOut).message());
}

TEST_F(LLMHTTPTransportTest, FollowsRedirectionsOnTheSameServerOnly) {
    const QString here = server_->address(u"/moved"_s);
    const std::vector<std::tuple<QString, QByteArray, bool>> cases{
        {here, "307 Temporary Redirect", true},
        {u"/moved"_s, "302 Found", true},
        {QString(here).replace(u"localhost"_s, u"LOCALHOST"_s), "308 Permanent Redirect", true},
        {QString(here).replace(u"localhost"_s, u"127.0.0.1"_s), "307 Temporary Redirect", false},
        {QString(here).replace(u"https"_s, u"http"_s), "307 Temporary Redirect", false},
        {QString(here).replace(u"https://"_s, u"https://user@"_s), "307 Temporary Redirect", false},
        {u"https://localhost/moved"_s, "307 Temporary Redirect", false},
    };
    for (const auto& [target, status, isFollowed] : cases) {
        SCOPED_TRACE(target.toStdString());
        const std::size_t before = server_->requests().size();
        server_->answer(httpAnswer(status, {}, "Location: " + target.toUtf8() + "\r\n"));
        if (isFollowed) server_->answer(httpAnswer("200 OK", "there"));
        const LLMHTTPResponse response = send(post());
        EXPECT_EQ(response.statusCode, isFollowed ? 200 : 307);
        EXPECT_EQ(server_->requests().size(), before + (isFollowed ? 2 : 1));
        if (!isFollowed) continue;
        EXPECT_EQ(server_->requests().back().endsWith("{\"question\":1}"), !status.startsWith("302"));
    }
}

TEST_F(LLMHTTPTransportTest, AsksBeforeAnythingIsSent) {
    int questions = 0;
    LLMHTTPRequest request = post();
    request.checkBeforeSend = [&] {
        if (++questions == 2) throw CancelledError();
    };
    const std::size_t before = server_->requests().size();
    server_->answer(httpAnswer("307 Temporary Redirect", {}, "Location: /moved\r\n"));
    EXPECT_THROW(send(request), CancelledError);
    EXPECT_EQ(server_->requests().size(), before + 1) << "the redirected request was not sent any more";
}
