#include "Bundle/Build/BundleAssetStaging.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::Pair;

TEST(BundleAssetStaging, CopiesWhatTheAgentGetsAndRecordsTheRest) {
    const TemporaryFolder folder;
    const auto asset = [&folder](const QString& id, const QString& kind, const QString& mimeType,
                                 const QByteArray& content) {
        return BundleAssetSource{.id = id,
                                 .kind = kind,
                                 .sourcePath = folder.write(u"session/"_s + id, content),
                                 .relativePath = u"assets/"_s + id,
                                 .mimeType = mimeType};
    };
    std::vector<BundleAssetSource> assets{
        asset(u"frame-1"_s, u"screen.canonical-frame"_s, u"image/png"_s, "\x89PN"),
        asset(u"frame-2"_s, u"screen.canonical-frame"_s, u"image/png"_s, "three"),
        asset(u"frame-3"_s, u"screen.canonical-frame"_s, u"image/png"_s, "five"),
        asset(u"frame-3-text"_s, u"screen.local-ocr"_s, u"application/json"_s, "{}"),
        asset(u"note"_s, u"clipboard.text"_s, u"text/plain"_s, ""),
        asset(u"no-note"_s, u"clipboard.text"_s, u"text/plain"_s, "\xFF"),
        asset(u"id_rsa"_s, u"clipboard.file"_s, u"application/octet-stream"_s, "key"),
        asset(u"empty"_s, u"screen.canonical-frame"_s, u"image/png"_s, ""),
        asset(u"lost"_s, u"clipboard.file"_s, u"text/plain"_s, ""),
    };
    QFile::remove(assets.back().sourcePath);
    const AgentVisualEvidencePlan plan{
        .retainedAssetIDs = {u"frame-1"_s},
        .aliases = {{.omittedAssetID = u"frame-2"_s, .representativeAssetID = u"frame-1"_s}}};

    const StagedAssets staged =
        BundleAssetStaging::stageAssets(assets, plan, folder.makeFolder(u"staging"), StopCheck());

    using enum AssetRecord::Status;
    std::vector<std::pair<AssetRecord::Status, qint64>> records;
    records.reserve(assets.size());
    for (const AssetRecord& record : staged.records) records.emplace_back(record.status, record.byteSize);
    EXPECT_THAT(records, ElementsAre(Pair(present, 3), Pair(representedByAlias, 5), Pair(omittedFromAgentView, 4),
                                     Pair(present, 2), Pair(present, 0), Pair(present, 1), Pair(present, 3),
                                     Pair(missing, 0), Pair(missing, 0)));
    EXPECT_EQ(staged.records[0].sha256, VantleFileHash::hexDigest("\x89PN"));
    EXPECT_EQ(staged.records[1].sha256, QString());
    EXPECT_EQ(staged.records[1].representativeAssetID, u"frame-1"_s);
    EXPECT_EQ(staged.records[1].representationPreservesVisualState, false);
    EXPECT_THAT(staged.failureReasons,
                ElementsAre(u"Missing asset empty at assets/empty"_s, u"Missing asset lost at assets/lost"_s));
    EXPECT_EQ(staged.textAssets.size(), 3U);
    EXPECT_EQ(QDir(folder.path(u"staging/assets")).entryList(QDir::Files),
              QStringList({u"frame-1"_s, u"frame-3-text"_s, u"id_rsa"_s, u"no-note"_s, u"note"_s}));
}
