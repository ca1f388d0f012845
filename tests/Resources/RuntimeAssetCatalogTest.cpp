#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/RuntimeAssetCatalog.h"

#include <QJsonDocument>

#include <functional>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString host = u"assets.example"_s;
const QString digest(64, u'0');

RuntimeAssetCatalog goodCatalog() {
    const RuntimeAsset whisper{.id = u"whisper"_s,
                               .url = u"https://assets.example/resources/model.bin"_s,
                               .bytes = 799'999'999,
                               .sha256 = digest,
                               .kind = u"file"_s,
                               .files = {{u"model.bin"_s, 5'000'000'000, digest}}};
    RuntimeAsset artwork = whisper;
    artwork.id = u"irvessa"_s;
    artwork.kind = u"zip"_s;
    artwork.files = {{u"calm/1.png"_s, 1, digest}, {u"2.png"_s, 1, digest}};
    return {.assets = {artwork, whisper}};
}

bool isValid(const RuntimeAssetCatalog& catalog) {
    try {
        catalog.validate(host);
        return true;
    } catch (const RuntimeAssetError& error) {
        EXPECT_EQ(error.kind(), RuntimeAssetError::Kind::invalidCatalog);
        return false;
    }
}

}  // namespace

TEST(RuntimeAssetCatalog, RefusesWhateverBreaksARule) {
    EXPECT_TRUE(isValid(goodCatalog()));

    std::vector<std::pair<QString, std::function<void(RuntimeAssetCatalog&)>>> cases{
        {u"version"_s, [](auto& catalog) { catalog.schemaVersion = 2; }},
        {u"third asset"_s, [](auto& catalog) { catalog.assets.push_back(catalog.assets.front()); }},
        {u"one asset twice"_s, [](auto& catalog) { catalog.assets[0].id = u"whisper"_s; }},
        {u"no bytes"_s, [](auto& catalog) { catalog.assets[0].bytes = 0; }},
        {u"too many bytes"_s, [](auto& catalog) { catalog.assets[0].bytes = 800'000'000; }},
        {u"short digest"_s, [](auto& catalog) { catalog.assets[0].sha256.chop(1); }},
        {u"kind"_s, [](auto& catalog) { catalog.assets[0].kind = u"tar"_s; }},
        {u"no files"_s, [](auto& catalog) { catalog.assets[0].files.clear(); }},
        {u"one path twice"_s, [](auto& catalog) { catalog.assets[0].files[0].path = u"2.png"_s; }},
        {u"empty file"_s, [](auto& catalog) { catalog.assets[0].files[0].bytes = 0; }},
    };
    for (const QString& path : {u""_s, u"/a"_s, u"a/"_s, u"a//b"_s, u"a/./b"_s, u"a/../b"_s, u"a\\b"_s}) {
        cases.emplace_back(path, [path](auto& catalog) { catalog.assets[0].files[0].path = path; });
    }
    for (const QString& url : {u"http://assets.example/resources/a"_s, u"HTTPS://assets.example/resources/a"_s,
                               u"https://Assets.example/resources/a"_s, u"https://assets.example.org/resources/a"_s,
                               u"https://assets.example/other/a"_s, u"https://@assets.example/resources/a"_s,
                               u"https://assets.example:443@elsewhere/resources/a"_s, u"https://assets.example"_s}) {
        cases.emplace_back(url, [url](auto& catalog) { catalog.assets[0].url = url; });
    }
    for (const auto& [name, breakRule] : cases) {
        RuntimeAssetCatalog catalog = goodCatalog();
        breakRule(catalog);
        EXPECT_FALSE(isValid(catalog)) << name.toStdString();
    }
}

TEST(RuntimeAssetCatalog, IsReadStrictly) {
    const QByteArray text = QJsonDocument(toJson(goodCatalog()).toObject()).toJson();
    EXPECT_EQ(fromJson<RuntimeAssetCatalog>(text), goodCatalog());
    EXPECT_THROW(fromJson<RuntimeAssetCatalog>(QByteArray(text).replace("\"sha256\"", "\"sha\"")), JsonError);
    EXPECT_THROW(fromJson<RuntimeAssetCatalog>(QByteArray(text).replace("https://", "https://[")), JsonError);
}
