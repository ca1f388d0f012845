#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/DownloadError.h"
#include "Resources/RuntimeAssetFiles.h"
#include "Resources/RuntimeAssetStore.h"
#include "Support/FakeClock.h"
#include "Support/HttpAnswer.h"
#include "Support/RunAsync.h"
#include "Support/SecureServer.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::Not;

namespace {

QByteArray rest(const QByteArray& whole, qsizetype from) {
    return httpAnswer("206 Partial Content", whole.sliced(from),
                      "Content-Range: bytes " + QByteArray::number(from) + '-' + QByteArray::number(whole.size() - 1) +
                          '/' + QByteArray::number(whole.size()) + "\r\n");
}

class RuntimeAssetStoreTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { server_ = std::make_unique<SecureServer>(); }
    static void TearDownTestSuite() { server_.reset(); }

    ~RuntimeAssetStoreTest() override { EXPECT_EQ(server_->unusedAnswers(), 0); }

    RuntimeAsset model() const {
        const QString hash = VantleFileHash::hexDigest(content_);
        return {.id = u"whisper"_s,
                .url = server_->address(u"/resources/model.bin"_s),
                .bytes = content_.size(),
                .sha256 = hash,
                .kind = u"file"_s,
                .files = {{u"model.bin"_s, content_.size(), hash}}};
    }

    /// What the user is told, or "installed".
    QString install(const RuntimeAsset& asset) {
        progress_.clear();
        try {
            const QString folder = runAsync(
                store_.install(asset, [this](std::optional<double> fraction) { progress_.push_back(fraction); }));
            EXPECT_EQ(locations_.folder(asset.id), folder);
            return u"installed"_s;
        } catch (const Error& error) {
            return error.message();
        }
    }

    static QString folderOf(const RuntimeAsset& asset) {
        return u"Assets/%1-%2"_s.arg(asset.id, asset.sha256.left(16));
    }
    /// What has arrived of the model, until it is whole.
    QString unfinishedModel() const { return u"Assets/.whisper-%1.resume"_s.arg(model().sha256.left(16)); }
    QByteArray installedModel() const { return folder_.read(folderOf(model()) + u"/model.bin"_s); }

    static inline std::unique_ptr<SecureServer> server_;

    const QByteArray content_ = QByteArray("0123456789").repeated(300'000);
    const TemporaryFolder folder_;
    FakeClock clock_;
    RuntimeAssetLocations locations_;
    qint64 capacity_ = 1'000'000'000;
    LLMHTTPTransport network_{clock_};
    RuntimeAssetStore store_{clock_, network_, folder_.path("Assets"), locations_,
                             [this](const QString&) { return capacity_; }};
    std::vector<std::optional<double>> progress_;
};

const QString interrupted = u"Preparation failed. Please try again"_s;
const QString refused = u"The download is not available right now. Please try again."_s;
const QString damaged = u"The resources are damaged. Please try again."_s;

}  // namespace

TEST_F(RuntimeAssetStoreTest, GoesOnWhereTheConnectionWasCut) {
    server_->answer(httpAnswer("200 OK", content_.first(2'000'000), {}, content_.size()));
    EXPECT_EQ(install(model()), interrupted);
    // A busy computer has not read everything that was sent.
    const QByteArray received = folder_.read(unfinishedModel());
    ASSERT_FALSE(received.isEmpty());
    EXPECT_TRUE(content_.startsWith(received));

    server_->answer(rest(content_, received.size()));
    EXPECT_EQ(install(model()), u"installed"_s);
    EXPECT_THAT(server_->requests().back().toStdString(),
                HasSubstr("Range: bytes=" + std::to_string(received.size()) + "-\r\n"));
    EXPECT_GT(progress_.front(), double(received.size()) / double(content_.size()));
    EXPECT_EQ(progress_.at(progress_.size() - 2), 1.0);
    EXPECT_EQ(progress_.back(), std::nullopt);
    EXPECT_EQ(installedModel(), content_);
    EXPECT_EQ(folder_.snapshot().size(), 3) << "nothing is left of the download";

    EXPECT_EQ(install(model()), u"installed"_s) << "without asking the server again";
}

TEST_F(RuntimeAssetStoreTest, BeginsAnewWhereItCannotGoOn) {
    const std::vector<std::pair<std::string, QByteArray>> cases{
        {"the file there is shorter", httpAnswer("416 Range Not Satisfiable", {})},
        {"the server always sends all", httpAnswer("200 OK", content_)},
        {"another part than was asked for", rest(content_, 5)},
        {"more than the file has", rest(content_ + "more", 1000)},
    };
    for (const auto& [name, continuation] : cases) {
        SCOPED_TRACE(name);
        folder_.write(unfinishedModel(), content_.first(1000));
        server_->answer(continuation);
        server_->answer(httpAnswer("200 OK", content_));
        EXPECT_EQ(install(model()), u"installed"_s);
        EXPECT_THAT(server_->requests().back().toStdString(), Not(HasSubstr("Range")));
        EXPECT_EQ(installedModel(), content_);
        QDir(folder_.path("Assets")).removeRecursively();
    }
}

TEST_F(RuntimeAssetStoreTest, KeepsNothingOfAWrongAnswer) {
    const auto redirection = [](const QString& target) {
        return httpAnswer("302 Found", {}, "Location: " + target.toUtf8() + "\r\n");
    };
    const QString here = server_->address(u"/resources/moved"_s);
    const std::vector<std::tuple<std::string, QByteArray, QString>> cases{
        {"missing", httpAnswer("404 Not Found", "no"), refused},
        {"another host", redirection(QString(here).replace(u"localhost"_s, u"127.0.0.1"_s)), refused},
        {"unencrypted", redirection(QString(here).replace(u"https"_s, u"http"_s)), refused},
        {"too long", httpAnswer("200 OK", content_ + "1"), interrupted},
        {"too short", httpAnswer("200 OK", content_.chopped(1)), damaged},
        {"other content", httpAnswer("200 OK", QByteArray(content_.size(), 'x')), damaged},
    };
    for (const auto& [name, wrongAnswer, message] : cases) {
        SCOPED_TRACE(name);
        server_->answer(wrongAnswer);
        EXPECT_EQ(install(model()), message);
        EXPECT_THAT(folder_.snapshot(), testing::ElementsAre(testing::Pair(u"Assets"_s, "/")));
    }
    server_->answer(redirection(here));
    server_->answer(httpAnswer("200 OK", content_));
    EXPECT_EQ(install(model()), u"installed"_s) << "a redirection on the same server is fine";
}

TEST_F(RuntimeAssetStoreTest, AnInterruptionWhileItIsCheckedCostsNoDownload) {
    const QString download = folder_.write("download", content_);
    int steps = 0;
    for (bool isDone = false; !isDone; ++steps) {
        const QString folder = folder_.makeFolder(u"unpacked %1"_s.arg(steps));
        int rest = steps;
        const auto interrupt = [&rest] {
            if (rest-- == 0) throw CancelledError();
        };
        try {
            RuntimeAssetFiles::unpack(download, model(), folder, interrupt);
            isDone = true;
        } catch (const CancelledError&) {
            QDir(folder).removeRecursively();
        }
        ASSERT_EQ(folder_.read("download"), content_) << steps;
    }
    EXPECT_GT(steps, 4);
}

TEST_F(RuntimeAssetStoreTest, GivesUpOnASilentServer) {
    AsyncScope scope;
    std::exception_ptr failure;
    const auto startInstalling = [&] {
        server_->answer({});
        scope.start([&]() -> Async<> {
            failure = (co_await store_.install(model(), [](std::optional<double>) {}).result()).error();
        });
        waitUntil([&] { return server_->unusedAnswers() == 0; });
    };
    startInstalling();
    scope.endAll();
    startInstalling();
    clock_.advance(44s);
    EXPECT_FALSE(failure);
    clock_.advance(1s);
    waitUntil([&] { return failure != nullptr; });
    EXPECT_EQ(messageOf(failure), u"The download timed out. Please try again"_s);
}

TEST_F(RuntimeAssetStoreTest, NeedsRoomForDownloadAndFiles) {
    capacity_ = 2 * content_.size() + 49'999'999;
    EXPECT_EQ(install(model()), RuntimeAssetError(RuntimeAssetError::Kind::insufficientSpace).message());
    ++capacity_;
    server_->answer(httpAnswer("200 OK", content_));
    EXPECT_EQ(install(model()), u"installed"_s);

    RuntimeAsset endless = model();
    endless.sha256.fill(u'a');
    endless.files.front().bytes = std::numeric_limits<qint64>::max();
    EXPECT_EQ(install(endless), RuntimeAssetError(RuntimeAssetError::Kind::insufficientSpace).message());
}

TEST_F(RuntimeAssetStoreTest, NeverTrustsAFolder) {
    const QString installed = folderOf(model());
    const auto isThere = [&] {
        const bool found = runAsync(store_.existing(model())).has_value();
        EXPECT_EQ(locations_.folder(u"whisper"_s).has_value(), found);
        return found;
    };
    EXPECT_FALSE(isThere());
    folder_.write(installed + u"/model.bin"_s, content_);
    folder_.makeFolder(installed + u"/empty"_s);
    EXPECT_TRUE(isThere());

    const QString extra = folder_.write(installed + u"/.stray"_s);
    EXPECT_FALSE(isThere());
    QFile::remove(extra);
    EXPECT_TRUE(isThere());

    QFile::rename(folder_.path(installed + u"/model.bin"_s), folder_.path("model.bin"));
    folder_.makeLink(installed + u"/model.bin"_s, folder_.path("model.bin"));
    EXPECT_FALSE(isThere());

    server_->answer(httpAnswer("200 OK", content_));
    EXPECT_EQ(install(model()), u"installed"_s);
    EXPECT_EQ(installedModel(), content_);
    EXPECT_EQ(folder_.read("model.bin"), content_) << "what the link pointed at is not ours";

    RuntimeAsset outside = model();
    outside.sha256 = u"/../.."_s.leftJustified(64, u'0');
    EXPECT_FALSE(runAsync(store_.existing(outside)));
    EXPECT_EQ(install(outside), damaged);
}

TEST_F(RuntimeAssetStoreTest, InstallsWhatTheCatalogOfAReleaseLists) {
    folder_.write("model.bin", content_);
    folder_.write("art/calm/1.png", "first");
    folder_.write("art/2.png", "second");
    folder_.write("art/.hidden", "not for the release");
    const QString server = server_->address({}).mid(8);
    ASSERT_EQ(QProcess::execute(QStringLiteral(SCRIPTS "/make-asset-catalog"),
                                {server, folder_.path("model.bin"), folder_.path("art"), folder_.path("release")}),
              0);
    auto catalog = fromJson<RuntimeAssetCatalog>(folder_.read("release/RuntimeAssets/catalog.json"));
    EXPECT_NO_THROW(catalog.validate(u"localhost"_s));
    EXPECT_EQ(*catalog.find(u"whisper"), model());

    RuntimeAsset artwork = *catalog.find(u"irvessa");
    server_->answer(httpAnswer("200 OK", folder_.read("release/resources/irvessa.zip")));
    EXPECT_EQ(install(artwork), u"installed"_s);
    EXPECT_EQ(folder_.read(folderOf(artwork) + u"/calm/1.png"_s), "first");
    EXPECT_EQ(folder_.read(folderOf(artwork) + u"/2.png"_s), "second");

    QDir(folder_.path("Assets")).removeRecursively();
    artwork.files.push_back({u"3.png"_s, 5, artwork.files.front().sha256});
    server_->answer(httpAnswer("200 OK", folder_.read("release/resources/irvessa.zip")));
    EXPECT_EQ(install(artwork), damaged) << "one file is missing in the archive";
}
