#include "Support/CharacterPictures.h"
#include "Support/FailureText.h"
#include "Support/RunAsync.h"
#include "UI/Companion/MotionPlayback/OrvelDecodedFrameStore.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using Frame = OrvelDecodedFrameStore::Frame;

namespace {

constexpr qint64 mebibyte = 1024 * 1024;

class OrvelDecodedFrameStoreTest : public testing::Test {
  protected:
    Frame load(const OrvelFrameSequence::Resource& picture, int maximumDimension = 40) {
        return runAsync(store.load(picture, pictures.folder.path(), maximumDimension));
    }
    QString faultOf(const OrvelFrameSequence::Resource& picture, int maximumDimension = 40) {
        return failureTextOf([&] { load(picture, maximumDimension); });
    }

    CharacterPictures pictures;
    OrvelDecodedFrameStore store{128 * mebibyte};
};

}  // namespace

TEST_F(OrvelDecodedFrameStoreTest, DecodesOnceForAllWhoAskTogether) {
    const auto picture = pictures.add(u"a.png"_s, Qt::red);
    AsyncScope scope;
    Async<Frame> first = scope.run(store.load(picture, pictures.folder.path(), 40));
    Async<Frame> second = scope.run(store.load(picture, pictures.folder.path(), 40));
    const Frame frame = runAsync(std::move(first));
    EXPECT_EQ(runAsync(std::move(second)), frame);
    EXPECT_EQ(store.metrics().decodes, 1);
    EXPECT_EQ(store.metrics().hits, 1);
    EXPECT_EQ(store.metrics().residentBytes, 20 * 40 * 4);
    EXPECT_EQ(frame->image().pixelColor(3, 39), QColor(Qt::red));

    EXPECT_NE(load(picture, 10), frame);
    EXPECT_EQ(load(picture, 10)->image().size(), QSize(5, 10));
}

TEST_F(OrvelDecodedFrameStoreTest, KeepsAPictureThatNobodyWaitsForAnyMore) {
    const auto picture = pictures.add(u"a.png"_s, Qt::red);
    AsyncScope scope;
    scope.start([&]() -> Async<> { co_await store.load(picture, pictures.folder.path(), 40); });
    waitUntil([&] { return store.metrics().reservedBytes > 0; });
    scope.endAll();
    waitUntil([&] { return store.metrics().decodes == 1; });
    EXPECT_NE(store.cached(OrvelDecodedFrameStore::key(picture, 40)), nullptr);
}

TEST_F(OrvelDecodedFrameStoreTest, RefusesWhatIsNotThePictureThatWasMeant) {
    const auto good = pictures.add(u"a.png"_s, Qt::red);
    const auto changed = [&](auto member, auto value) {
        auto picture = good;
        picture.*member = value;
        return picture;
    };
    using Resource = OrvelFrameSequence::Resource;
    EXPECT_EQ(faultOf(changed(&Resource::width, 4097)), u"invalidImage"_s);
    EXPECT_EQ(faultOf(good, 0), u"invalidImage"_s);
    EXPECT_EQ(faultOf(changed(&Resource::path, u"/a.png"_s)), u"unsafePath"_s);
    EXPECT_EQ(faultOf(changed(&Resource::path, u"../a.png"_s)), u"unsafePath"_s);
    const TemporaryFolder elsewhere;
    pictures.folder.makeLink(u"link.png"_s, elsewhere.write(u"a.png"_s, pictures.folder.read(u"a.png"_s)));
    EXPECT_EQ(faultOf(changed(&Resource::path, u"link.png"_s)), u"unsafePath"_s);
    pictures.folder.write(u"empty.png"_s);
    EXPECT_EQ(faultOf(changed(&Resource::path, u"empty.png"_s)), u"oversizedInput"_s);
    pictures.folder.write(u"large.png"_s, QByteArray(16 * mebibyte + 1, 'x'));
    EXPECT_EQ(faultOf(changed(&Resource::path, u"large.png"_s)), u"oversizedInput"_s);
    EXPECT_EQ(store.metrics().failures, 0);

    EXPECT_EQ(faultOf(changed(&Resource::sha256, good.sha256.toUpper())), u"mismatchedHash"_s);
    EXPECT_EQ(faultOf(changed(&Resource::height, 41)), u"invalidImage"_s);
    const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="40"/>)";
    pictures.folder.write(u"a.svg"_s, drawing);
    EXPECT_EQ(faultOf({u"a.svg"_s, VantleFileHash::hexDigest(drawing), 20, 40}), u"invalidImage"_s);
    EXPECT_EQ(store.metrics().failures, 3);
    EXPECT_EQ(store.metrics().reservedBytes, 0);
}

TEST_F(OrvelDecodedFrameStoreTest, GivesUpWhatWasNotUsedForTheLongestTime) {
    // Each picture takes 3,200 bytes, and decoding it some 17,000.
    OrvelDecodedFrameStore small(25'000);
    const auto load = [&](const QString& name) {
        const auto picture = pictures.add(name, QColor(10 * name[0].toLatin1() % 256, 0, 0));
        runAsync(small.load(picture, pictures.folder.path(), 40));
        return OrvelDecodedFrameStore::key(picture, 40);
    };
    const QString a = load(u"a.png"_s), b = load(u"b.png"_s), c = load(u"c.png"_s);
    EXPECT_EQ(small.metrics().residentBytes, 9'600);
    EXPECT_NE(small.cached(a), nullptr);
    small.setPinned({b});
    const QString d = load(u"d.png"_s);
    EXPECT_EQ(small.cached(c), nullptr);
    EXPECT_NE(small.cached(b), nullptr);

    small.setPinned({a, b, d});
    EXPECT_EQ(failureTextOf([&] { load(u"e.png"_s); }), u"budgetExceeded"_s);
    small.purgeUnpinned();
    EXPECT_EQ(small.metrics().residentBytes, 9'600);
    small.setPinned({});
    small.purgeUnpinned();
    EXPECT_EQ(small.metrics().residentBytes, 0);
}

TEST(OrvelDecodedFrame, KnowsWhereTheCharacterIs) {
    QImage image(10, 10, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    const OrvelDecodedFrame nothing(image, {});
    EXPECT_EQ(nothing.opaqueBounds(), QRectF());
    EXPECT_FALSE(nothing.contains(0.5, 0.5));

    image.setPixel(3, 5, qRgba(0, 0, 0, 18));
    image.setPixel(9, 9, qRgba(0, 0, 0, 17));
    const OrvelDecodedFrame dot(image, {});
    EXPECT_EQ(dot.opaqueBounds(), QRectF(0.3, 0.5, 0.1, 0.1));
    EXPECT_TRUE(dot.contains(0.3999, 0.5));
    EXPECT_FALSE(dot.contains(0.9999, 0.9999)) << "too faint to be seen";

    image.fill(Qt::black);
    const OrvelDecodedFrame full(image, {});
    EXPECT_TRUE(full.contains(0, 0.9999));
    EXPECT_FALSE(full.contains(1, 0.5));
    EXPECT_FALSE(full.contains(std::nan(""), 0.5));
}
