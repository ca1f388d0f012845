#include "Support/CharacterPictures.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QStringList* messages = nullptr;

class OrvelCharacterArtworkStoreTest : public testing::Test {
  protected:
    OrvelCharacterArtworkStoreTest() {
        messages = &log;
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& text) { *messages += text; });
        const auto picture = pictures.add(u"all.png"_s, Qt::red);
        const auto geometry = CharacterPictures::sequence(u"a"_s, {picture}).terminal.geometry;
        for (const QString& name : OrvelCharacterArtworkStore::requiredNames()) {
            assets.push_back({name, picture.path, picture.sha256, picture.width, picture.height, geometry});
        }
        QImage plain(1, 1, QImage::Format_RGB32);
        plain.fill(Qt::blue);
        for (const QString& name : {companion, u"WelcomeWhiteboardBackground"_s}) {
            plain.save(plainPictures.path(name + u".webp"_s), "webp", 100);
        }
    }
    ~OrvelCharacterArtworkStoreTest() override { qInstallMessageHandler(nullptr); }

    OrvelCharacterArtworkStore::Entry& asset(const QString& name) {
        return *std::ranges::find(assets, name, &OrvelCharacterArtworkStore::Entry::name);
    }
    std::unique_ptr<OrvelCharacterArtworkStore> open(int version = 1) {
        pictures.folder.write(u"static-artwork.json"_s,
                              writeJson(QJsonObject{{u"schemaVersion"_s, version},
                                                    {u"visualReview"_s, u"accepted-production"_s},
                                                    {u"assets"_s, toJson(assets)}}));
        log.clear();
        auto store = std::make_unique<OrvelCharacterArtworkStore>(pictures.folder.path());
        store->addPlainPictures(plainPictures.path());
        return store;
    }
    /// Whether the list was taken: its pictures are red.
    static bool isListed(OrvelCharacterArtworkStore& store) { return store.image(companion).height() == 40; }

    static inline const QString companion = u"OrvelCompanion"_s;
    const CharacterPictures pictures;
    const TemporaryFolder plainPictures;
    std::vector<OrvelCharacterArtworkStore::Entry> assets;
    QStringList log;
};

}  // namespace

TEST_F(OrvelCharacterArtworkStoreTest, TakesTheWholeListOrNothing) {
    EXPECT_EQ(assets.size(), 38u);
    auto store = open();
    EXPECT_TRUE(isListed(*store));
    EXPECT_EQ(store->geometry(companion), asset(companion).geometry);
    EXPECT_EQ(store->image(u"WelcomeWhiteboardBackground"_s).size(), QSize(1, 1));
    EXPECT_TRUE(store->image(u"Nothing"_s).isNull());
    EXPECT_TRUE(log.isEmpty());

    using Change = std::function<void()>;
    const auto at = [this](const QString& name, auto member, auto value) -> Change {
        return [=, this] { asset(name).*member = value; };
    };
    using Entry = OrvelCharacterArtworkStore::Entry;
    const QString settings = u"OrvelMotion_settingsTrash"_s;
    const std::vector<std::tuple<const char*, bool, Change>> cases{
        {"largest", true, [&] { asset(settings).width = 2048, asset(settings).height = 3072; }},
        {"too wide", false, at(settings, &Entry::width, 2049)},
        {"no height", false, at(settings, &Entry::height, 0)},
        {"capital digest", false, [&] { asset(settings).sha256 = asset(settings).sha256.toUpper(); }},
        {"outside", false, at(settings, &Entry::path, u"../all.png"_s)},
        {"one missing", false, [&] { assets.pop_back(); }},
        {"one twice", false, [&] { assets[0].name = assets[1].name; }},
        {"settings hold nothing", true, at(settings, &Entry::geometry, std::nullopt)},
        {"nothing known of the companion", false, at(companion, &Entry::geometry, std::nullopt)},
        {"outlines that nobody checked", false, [&] { asset(settings).geometry->reviewed = false; }},
        {"a bad outline", false, [&] { asset(companion).geometry->badge = {{0, 0}}; }},
    };
    const auto good = assets;
    for (const auto& [name, isGood, change] : cases) {
        assets = good;
        change();
        store = open();
        EXPECT_EQ(isListed(*store), isGood) << name;
        EXPECT_EQ(log.size(), isGood ? 0 : 1) << name;
        if (!isGood) EXPECT_FALSE(store->geometry(companion)) << name;
    }
    assets = good;
    EXPECT_FALSE(isListed(*open(2)));
    EXPECT_EQ(log, QStringList{u"Character artwork index rejected; keeping legacy artwork: invalidIndex"_s});
}

TEST_F(OrvelCharacterArtworkStoreTest, ReplacesADamagedPictureByThePlainOne) {
    const auto store = open();
    pictures.folder.write(u"all.png"_s, "damaged");
    pictures.add(u"orvel/OrvelCompanion.webp"_s, Qt::green);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(store->image(companion).size(), QSize(1, 1));
        EXPECT_FALSE(store->geometry(companion));
    }
    EXPECT_EQ(
        log,
        QStringList{u"Character artwork failed for OrvelCompanion; keeping same-persona legacy image: invalidImage"_s});
    EXPECT_TRUE(store->geometry(u"OrvelMotion_yawn"_s)) << "the others are judged for themselves";
}

TEST_F(OrvelCharacterArtworkStoreTest, KnowsTheOutlinesOfADownloadedPicture) {
    const auto picture = pictures.add(u"later.png"_s, Qt::yellow);
    asset(companion).path = picture.path;
    asset(companion).sha256 = picture.sha256;
    asset(companion).geometry->badge.clear();
    const auto store = open();
    const QString downloaded = plainPictures.path(companion + u".webp"_s);
    QFile::remove(downloaded);
    ASSERT_TRUE(QFile::rename(pictures.folder.path(u"later.png"_s), downloaded));
    EXPECT_EQ(store->image(companion).height(), 40);
    EXPECT_EQ(store->geometry(companion), asset(companion).geometry);
}

TEST_F(OrvelCharacterArtworkStoreTest, RefusesAPictureThatHidesWhatIsBehindIt) {
    QImage solid(20, 40, QImage::Format_RGB32);
    solid.fill(Qt::green);
    const auto picture = pictures.add(u"solid.png"_s, solid);
    asset(companion).path = picture.path;
    asset(companion).sha256 = picture.sha256;
    EXPECT_FALSE(isListed(*open()));
}
