#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"
#include "Update/SignedPackage.h"
#include "Update/UpdateService.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Offer = UpdateService::Offer;

namespace {

QByteArray run(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished() && process.exitCode() == 0) << process.readAllStandardError().toStdString();
    return process.readAllStandardOutput();
}

/// The service of version 1.4 (2), whose maker publishes with the tool that makers use.
class UpdateServiceTest : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        server_ = std::make_unique<SecureServer>();
        files_ = std::make_unique<TemporaryFolder>();
        for (const char* const key : {"maker", "stranger"})
            run(u"openssl"_s, {u"genpkey"_s, u"-algorithm"_s, u"ed25519"_s, u"-out"_s, files_->path(key)});
        publicKey_ =
            run(u"openssl"_s, {u"pkey"_s, u"-in"_s, files_->path("maker"), u"-pubout"_s, u"-outform"_s, u"DER"_s})
                .last(32)
                .toBase64();
        files_->write("notes", "Faster <start> & less noise");
        files_->write("package", package);
    }
    static void TearDownTestSuite() {
        server_.reset();
        files_.reset();
    }

    static QByteArray feed(const QString& version, const QString& policy = u"medium"_s,
                           const QString& key = u"maker"_s) {
        return run(QStringLiteral(SCRIPTS "/make-appcast"),
                   {files_->path(key), version, policy, files_->path("notes"), files_->path("package"),
                    server_->address(u"/package.deb"_s)});
    }

    std::unique_ptr<UpdateService> makeService(const QString& feedURL = server_->address(u"/updates/appcast.xml"_s)) {
        auto service = std::make_unique<UpdateService>(
            UpdateService::Services{.clock = clock,
                                    .network = network,
                                    .settings = settings,
                                    .folder = home.path(),
                                    .installPackage = std::bind_front(&UpdateServiceTest::install, this),
                                    .safetyGate = [this] { return busyWith; },
                                    .configuration = {.feedURL = feedURL,
                                                      .publicKey = QString::fromLatin1(publicKey_),
                                                      .version = u"1.4"_s,
                                                      .build = u"2"_s}});
        QObject::connect(service.get(), &UpdateService::installationFailed, [this] { ++failures; });
        return service;
    }
    /// What the helper program does as root, with an installer that only notes what it gets.
    Async<> install(QString path, QByteArray signature) {
        ++installations;
        if (exchanged) home.write(QFileInfo(path).fileName(), *exchanged);
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        const auto end = installSignedPackage(file, signature, QByteArray::fromBase64(publicKey_), home.path(),
                                              {u"cp"_s, u"--target-directory"_s, home.makeFolder("installed")});
        if (end != PackageInstallation::installed) throw Error(QString::number(static_cast<int>(end)));
        co_return;
    }
    /// Empty as long as there was none.
    QByteArray installed() const { return home.snapshot()[u"installed/brivanta.deb"_s]; }
    static void check(UpdateService& service, std::source_location caller = std::source_location::current()) {
        service.checkForUpdates();
        waitUntil([&] { return !service.isCheckingFeed(); }, caller);
    }

    static inline std::unique_ptr<SecureServer> server_;
    static inline std::unique_ptr<TemporaryFolder> files_;
    static inline QByteArray publicKey_;
    static inline const QByteArray package = "a package";

    FakeClock clock;
    LLMHTTPTransport network{clock};
    const TemporaryFolder home;
    Settings settings{home.path("settings.json")};
    QString busyWith;
    std::optional<QByteArray> exchanged;  ///< by another program, after the package was checked
    int failures = 0;
    int installations = 0;  ///< for each of which the user is asked for a password
};

}  // namespace

TEST_F(UpdateServiceTest, ShowsANewerVersionAndInstallsIt) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.10.1"_s)));
    check(*service);
    ASSERT_EQ(service->offer(), Offer::Shown) << service->checkMessage().toStdString();
    EXPECT_EQ(service->availableUpdateDescription(), u"Version 1.10 is available");
    EXPECT_EQ(service->releaseNotes(), u"Faster <start> & less noise");

    server_->answer(httpAnswer("200 OK", package));
    bool isInstalled = false;
    QObject::connect(service.get(), &UpdateService::installed, [&] { isInstalled = true; });
    service->install();
    waitUntil([&] { return isInstalled; });
    EXPECT_EQ(installed(), package);
    for (const auto& [name, content] : home.snapshot()) EXPECT_FALSE(name.startsWith(u"brivanta-update-")) << "left";
}

TEST_F(UpdateServiceTest, WaitsForWorkThatBeganDuringTheDownload) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
    check(*service);
    server_->answer(httpAnswer("200 OK", package));
    service->install();
    busyWith = u"Recording"_s;
    service->activityDidChange();
    waitUntil([&] { return service->offer() != Offer::Downloading; });
    EXPECT_EQ(service->offer(), Offer::Hidden);
    EXPECT_TRUE(service->gentleReminderAvailable());
    EXPECT_EQ(installed(), QByteArray());
    EXPECT_EQ(failures, 0) << "nobody is disturbed while recording";

    busyWith.clear();
    service->activityDidChange();
    EXPECT_EQ(service->offer(), Offer::Shown);
    server_->answer(httpAnswer("200 OK", package));
    service->install();
    waitUntil([&] { return service->offer() == Offer::Hidden; });
    EXPECT_EQ(installed(), package);
}

TEST_F(UpdateServiceTest, EndsTheDownloadWhenTheUserWantsItLater) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
    check(*service);
    server_->answer({});
    service->install();
    waitUntil([&] { return server_->unusedAnswers() == 0; });
    service->dismiss();
    EXPECT_EQ(service->offer(), Offer::Hidden);
    EXPECT_TRUE(service->gentleReminderAvailable());
    EXPECT_TRUE(service->canCheckForUpdates());
    EXPECT_EQ(failures, 0);

    const auto dismissAtTheEnd = [&] {
        if (service->downloadProgress() == 1) service->dismiss();
    };
    QObject::connect(service.get(), &UpdateService::changed, service.get(), dismissAtTheEnd, Qt::QueuedConnection);
    service->showAvailableUpdate();
    server_->answer(httpAnswer("200 OK", package));
    service->install();
    waitUntil([&] { return service->offer() == Offer::Hidden; });
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
    check(*service);
    EXPECT_EQ(installations, 0) << "later means later, also when it has all arrived";
}

TEST_F(UpdateServiceTest, BelievesOnlyItsMaker) {
    const QByteArray good = feed(u"1.5.1"_s);
    const QByteArray untrusted = "The update information does not come from its maker and was ignored.";
    const std::vector<std::tuple<const char*, QByteArray, QByteArray>> cases{
        {"tampered", httpAnswer("200 OK", QByteArray(good).replace("1.5.1", "9.5.1")), untrusted},
        {"by another", httpAnswer("200 OK", feed(u"1.5.1"_s, u"medium"_s, u"stranger"_s)), untrusted},
        {"unsigned", httpAnswer("200 OK", good.first(good.indexOf("<!--"))), untrusted},
        {"cut short", httpAnswer("200 OK", good.first(200), {}, good.size()),
         "Cannot reach the update service. Try again later."},
        {"older", httpAnswer("200 OK", feed(u"1.3.9"_s)), "You have the newest version."},
        {"the same", httpAnswer("200 OK", feed(u"1.4.2"_s)), "You have the newest version."},
        {"none yet", httpAnswer("404 Not Found", {}),
         "Updates are not published yet. You can keep using this version."},
        {"broken", httpAnswer("500 Oops", good), "The update service is temporarily unavailable."},
    };
    for (const auto& [name, answer, message] : cases) {
        const auto service = makeService();
        server_->answer(answer);
        check(*service);
        EXPECT_EQ(service->checkMessage(), QString::fromUtf8(message)) << name;
        EXPECT_EQ(service->offer(), Offer::Hidden) << name;
        EXPECT_EQ(service->availableUpdateDescription(), QString()) << name;
    }
}

TEST_F(UpdateServiceTest, InstallsOnlyTheSignedPackage) {
    for (const QByteArray& answer :
         {httpAnswer("200 OK", "b package"), httpAnswer("200 OK", "a pack"), httpAnswer("404 Not Found", {})}) {
        const auto service = makeService();
        server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
        check(*service);
        server_->answer(answer);
        const int before = failures;
        service->install();
        waitUntil([&] { return failures > before; });
        EXPECT_EQ(service->offer(), Offer::Hidden);
        EXPECT_TRUE(service->gentleReminderAvailable()) << "the user can try again";
    }
    EXPECT_EQ(installations, 0);
}

TEST_F(UpdateServiceTest, InstallsNothingThatWasExchangedAfterTheCheck) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
    check(*service);
    server_->answer(httpAnswer("200 OK", package));
    exchanged = "b package";
    service->install();
    waitUntil([&] { return failures > 0; });
    EXPECT_EQ(installed(), QByteArray());
}

TEST_F(UpdateServiceTest, DoesNotDisturbWork) {
    for (const auto& [policy, isShownLater] : std::map<QString, bool>{{u"weak"_s, false}, {u"strong"_s, true}}) {
        const auto service = makeService();
        busyWith = u"Recording"_s;
        server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s, policy)));
        service->startScheduledChecks();
        waitUntil([&] { return service->gentleReminderAvailable(); });
        EXPECT_EQ(service->offer(), Offer::Hidden);
        EXPECT_EQ(service->safetyMessage(), busyWith);
        EXPECT_FALSE(service->canCheckForUpdates());
        EXPECT_EQ(service->shouldRemindBeforeSession(), policy == u"strong");

        busyWith.clear();
        service->activityDidChange();
        EXPECT_EQ(service->offer(), isShownLater ? Offer::Shown : Offer::Hidden);
    }
}

TEST_F(UpdateServiceTest, ShowsAfterARecordingWhatTheUserHasAskedForBeforeIt) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s, u"weak"_s)));
    service->checkForUpdates();
    busyWith = u"Recording"_s;
    service->activityDidChange();
    waitUntil([&] { return !service->isCheckingFeed(); });
    EXPECT_EQ(service->offer(), Offer::Hidden);
    EXPECT_TRUE(service->gentleReminderAvailable());
    busyWith.clear();
    service->activityDidChange();
    EXPECT_EQ(service->offer(), Offer::Shown);
}

TEST_F(UpdateServiceTest, ShowsAKnownVersionAgainWithoutAskingTheFeed) {
    const auto service = makeService();
    server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s, u"weak"_s)));
    check(*service);
    service->dismiss();
    service->showAvailableUpdate();
    EXPECT_EQ(service->offer(), Offer::Shown);

    service->dismiss();
    busyWith = u"Recording"_s;
    service->showAvailableUpdate();
    EXPECT_EQ(service->offer(), Offer::Hidden);
    EXPECT_TRUE(service->gentleReminderAvailable());
    EXPECT_EQ(service->safetyMessage(), busyWith) << "tells the user why it does not show";
    busyWith.clear();
    service->activityDidChange();
    EXPECT_EQ(service->offer(), Offer::Shown) << "the user asked for it";
}

TEST_F(UpdateServiceTest, MentionsASkippedVersionNoMore) {
    const auto service = makeService();
    for (int day = 0; day < 2; ++day) server_->answer(httpAnswer("200 OK", feed(u"1.5.1"_s)));
    service->startScheduledChecks();
    waitUntil([&] { return service->offer() == Offer::Shown; });
    service->skip();
    bool hasLookedAgain = false;
    QObject::connect(service.get(), &UpdateService::changed, [&] { hasLookedAgain = true; });
    clock.advance(24h);
    waitUntil([&] { return hasLookedAgain; });
    EXPECT_EQ(service->offer(), Offer::Hidden);
    EXPECT_FALSE(service->gentleReminderAvailable());
}

TEST_F(UpdateServiceTest, AsksNobodyUnlessTheBuildSaysWhom) {
    const std::size_t before = server_->requests().size();
    const auto service = makeService({});
    service->startScheduledChecks();
    service->checkForUpdates();
    clock.advance(48h);
    EXPECT_FALSE(service->canCheckForUpdates());
    EXPECT_NE(service->configurationMessage(), QString());
    EXPECT_EQ(server_->requests().size(), before);

    const QString address = u"https://updates.example/updates/appcast.xml"_s;
    const auto isSecure = [](const QString& feedURL, const QByteArray& key) {
        return UpdateConfiguration{.feedURL = feedURL, .publicKey = QString::fromLatin1(key)}.isSecure();
    };
    EXPECT_TRUE(isSecure(address, publicKey_));
    EXPECT_FALSE(isSecure(address, publicKey_.chopped(1))) << "without its padding";
    EXPECT_FALSE(isSecure(address, QByteArray(31, 'k').toBase64()));
    EXPECT_FALSE(isSecure(address, QByteArray(33, 'k').toBase64()));
    EXPECT_FALSE(isSecure(address + u'/', publicKey_));
    EXPECT_FALSE(isSecure(QString(address).replace(u"https"_s, u"http"_s), publicKey_));
}
