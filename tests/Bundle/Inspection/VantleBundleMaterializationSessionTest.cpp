#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Support/BundleFiles.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <QBuffer>
#include <QImage>

#include <barrier>
#include <gtest/gtest.h>
#include <thread>

using namespace Qt::StringLiterals;

namespace {

using Status = AssetRecord::Status;

QByteArray picture(int width, int height) {
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(Qt::darkGreen);
    QBuffer png;
    image.save(&png, "PNG");
    return png.data();
}

class VantleBundleMaterializationSessionTest : public testing::Test {
  protected:
    AssetRecord& add(const QString& id, const QString& path, const QByteArray& content) {
        files[path] = content;
        return inspection.assetRecords.emplace_back(
            AssetRecord{.id = id,
                        .kind = path.endsWith(u"m4a") ? u"audio.original"_s : u"screen.canonical-frame"_s,
                        .relativePath = path,
                        .byteSize = content.size(),
                        .sha256 = VantleFileHash::hexDigest(content)});
    }

    VantleBundleMaterializationSession open() {
        inspection.archivePath = folder.write("a.zip", packed(files));
        for (const AssetRecord& asset : inspection.assetRecords) {
            inspection.mediaItems.push_back({.id = asset.id, .kind = *VantleBundleMediaItem::kindOf(asset)});
        }
        return VantleBundleMaterializationSession(inspection);
    }

    const TemporaryFolder folder;
    const QString cache = folder.path("new/cache");
    BundleFiles files;
    VantleBundleInspection inspection;
};

QString hash(const QString& id) { return VantleFileHash::hexDigest(id.toUtf8()); }

}  // namespace

TEST_F(VantleBundleMaterializationSessionTest, ExtractsOnceAndChecksEveryTime) {
    add(u"../é"_s, u"assets/a.b.PNG"_s, "picture").sha256 = VantleFileHash::hexDigest("picture").toUpper();
    add(u"2"_s, u"assets/.b"_s, "sound");
    const VantleBundleMaterializationSession session = open();

    const QString path = session.materializeOriginal(u"../é"_s, cache);
    EXPECT_EQ(path, cache + u'/' + hash(u"../é"_s) + u"-original.png"_s);
    EXPECT_EQ(InputFile(path).readAll(100), "picture");
    EXPECT_EQ(session.materializeOriginal(u"2"_s, cache), cache + u'/' + hash(u"2"_s) + u"-original.asset"_s);

    const FileIdentity first = *Files::identity(path);
    EXPECT_EQ(session.materializeOriginal(u"../é"_s, cache), path);
    EXPECT_EQ(Files::identity(path), first);
    Files::write(path, "changed");
    EXPECT_EQ(failureTextOf([&] { session.materializeOriginal(u"../é"_s, cache); }),
              u"The bundle entry failed its SHA-256 check: "_s + path);
    EXPECT_EQ(InputFile(path).readAll(100), "changed");
}

TEST_F(VantleBundleMaterializationSessionTest, LeavesNothingOfWhatDoesNotFitItsRecord) {
    add(u"large"_s, u"assets/large"_s, "12345").byteSize = 4;
    add(u"unknown size"_s, u"assets/unknown"_s, "1").byteSize = -1;
    add(u"other"_s, u"assets/other"_s, "1").sha256 = VantleFileHash::hexDigest("2");
    add(u"missing"_s, u"assets/missing"_s, "1").status = Status::missing;
    add(u"gone"_s, u"assets/gone"_s, "1");
    files.erase(u"assets/gone"_s);
    const VantleBundleMaterializationSession session = open();
    folder.makeFolder("new/cache");
    const auto before = folder.snapshot();

    const std::pair<QString, QString> failures[] = {
        {u"large"_s, u"The bundle entry assets/large exceeds the 4-byte inspection limit."_s},
        {u"unknown size"_s, u"The bundle entry assets/unknown exceeds the 0-byte inspection limit."_s},
        {u"other"_s, u"The bundle entry failed its SHA-256 check: assets/other"_s},
        {u"missing"_s, u"Media asset missing is represented only by metadata and cannot be extracted."_s},
        {u"gone"_s, u"Media asset gone is represented only by metadata and cannot be extracted."_s},
        {u"none"_s, u"No media asset has id none."_s},
    };
    for (const auto& [id, failure] : failures) {
        EXPECT_EQ(failureTextOf([&] { session.materializeOriginal(id, cache); }), failure);
    }
    EXPECT_EQ(folder.snapshot(), before);
}

TEST_F(VantleBundleMaterializationSessionTest, MakesThumbnails) {
    add(u"wide"_s, u"assets/wide.png"_s, picture(1000, 500));
    add(u"small"_s, u"assets/small.png"_s, picture(30, 70));
    add(u"sound"_s, u"assets/sound.m4a"_s, "sound");
    add(u"text"_s, u"assets/text.png"_s, "no picture");
    add(u"drawing"_s, u"assets/drawing.png"_s,
        "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><rect width='9' height='9'/></svg>");
    const VantleBundleMaterializationSession session = open();

    const std::tuple<QString, int, int, QSize> cases[] = {
        {u"wide"_s, 10, 64, {64, 32}},
        {u"wide"_s, 480, 480, {480, 240}},
        {u"wide"_s, 5000, 2048, {1000, 500}},
        {u"small"_s, 64, 64, {27, 64}},
    };
    for (const auto& [id, wanted, named, size] : cases) {
        const QString path = session.materializeThumbnail(id, wanted, cache);
        EXPECT_EQ(path, cache + u'/' + hash(id) + u"-thumb-%1.png"_s.arg(named));
        EXPECT_EQ(QImage(path, "PNG").size(), size);
    }

    const QString undecodable = u"The screenshot format could not be decoded into a thumbnail."_s;
    const QString noScreenshot = u"Only screenshot assets can produce image thumbnails."_s;
    const std::pair<QString, QString> failures[] = {
        {u"text"_s, undecodable}, {u"drawing"_s, undecodable}, {u"sound"_s, noScreenshot}, {u"none"_s, noScreenshot}};
    for (const auto& [id, failure] : failures) {
        EXPECT_EQ(failureTextOf([&] { session.materializeThumbnail(id, 480, cache); }), failure);
    }
}

TEST_F(VantleBundleMaterializationSessionTest, ManyRequestsAtOnceAllSucceed) {
    add(u"1"_s, u"assets/1.png"_s, picture(300, 300));
    const VantleBundleMaterializationSession session = open();
    constexpr int threadCount = 4;
    std::barrier together(threadCount);
    const auto request = [&] {
        // Each waits for the others when it has begun to write.
        bool hasMet = false;
        const auto meet = [&] {
            if (!std::exchange(hasMet, true)) together.arrive_and_wait();
        };
        const QString failure = failureTextOf([&] {
            const QString path = session.materializeThumbnail(u"1"_s, 100, cache, meet);
            EXPECT_EQ(QImage(path, "PNG").size(), QSize(100, 100));
        });
        EXPECT_EQ(failure, QString());
    };
    std::vector<std::jthread> threads;
    while (threads.size() < threadCount) threads.emplace_back(request);
}
