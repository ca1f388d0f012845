#include "Capture/Transcription/BundledSpeechAssetError.h"
#include "Capture/Transcription/BundledSpeechAssets.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Text/AppText.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Kind = BundledSpeechAssetError::Kind;

namespace {

class BundledSpeechAssetsTest : public testing::Test {
  protected:
    std::optional<Kind> failure() {
        try {
            runAsync(assets_.verifiedModelPath());
        } catch (const BundledSpeechAssetError& error) {
            return error.kind();
        }
        return std::nullopt;
    }

    const TemporaryFolder folder_;
    RuntimeAssetLocations locations_;
    const QByteArray content_ = QByteArray(3'000'000, 'm');
    BundledSpeechAssets assets_{locations_,
                                folder_.path(),
                                {.fileName = QStringLiteral("model"),
                                 .byteCount = content_.size(),
                                 .sha256 = VantleFileHash::hexDigest(content_).toUpper()}};
};

}  // namespace

TEST_F(BundledSpeechAssetsTest, TakesOnlyTheRightFile) {
    EXPECT_EQ(failure(), Kind::modelMissing);
    folder_.write("model", content_ + 'm');
    EXPECT_EQ(failure(), Kind::modelSizeMismatch);
    folder_.write("model", content_.chopped(1) + 'n');
    EXPECT_EQ(failure(), Kind::modelHashMismatch);
    QFile::remove(folder_.path("model"));
    folder_.makeFolder("model");
    EXPECT_EQ(failure(), Kind::modelNotRegularFile);
    QDir(folder_.path("model")).removeRecursively();
    folder_.write("model", content_);
    EXPECT_EQ(runAsync(assets_.verifiedModelPath()), folder_.path("model"));
}

TEST_F(BundledSpeechAssetsTest, FollowsALink) {
    folder_.makeLink("model", folder_.write("elsewhere", content_));
    EXPECT_EQ(runAsync(assets_.verifiedModelPath()), folder_.path("elsewhere"));
    EXPECT_TRUE(runAsync(assets_.isReady()));
    folder_.write("elsewhere", content_ + 'm');
    EXPECT_FALSE(runAsync(assets_.isReady()));
    ASSERT_TRUE(assets_.refusal());
    EXPECT_EQ(assets_.refusal()->message(),
              u"The bundled offline speech model has an unexpected size (expected 3000000 bytes, found 3000001).");
    QFile::remove(folder_.path("elsewhere"));
    EXPECT_EQ(failure(), Kind::modelUnreadable);
    QFile::remove(folder_.path("model"));
    EXPECT_FALSE(runAsync(assets_.isReady()));
    EXPECT_FALSE(assets_.refusal());
}

TEST(BundledSpeechAssetErrorTest, IsChineseInAChineseWindow) {
    AppText::readFrom({.preferredLanguages = [] { return QStringList(QStringLiteral("zh-CN")); }});
    EXPECT_EQ(BundledSpeechAssetError::sizeMismatch(574, 12).message(),
              u"离线语音模型的大小不符（应为 574\u00A0字节，实际为 12\u00A0字节）。");
    EXPECT_EQ(BundledSpeechAssetError(Kind::modelUnreadable).message(), u"无法安全读取离线语音模型。");
    AppText::readFrom({});
}

TEST_F(BundledSpeechAssetsTest, LooksOnlyWhereTheModelIsInstalled) {
    folder_.write("model", content_);
    locations_.add(QStringLiteral("whisper"), folder_.makeFolder("installed"));
    EXPECT_EQ(failure(), Kind::modelMissing);
    locations_.remove(QStringLiteral("whisper"));
    EXPECT_EQ(failure(), std::nullopt);
}

TEST_F(BundledSpeechAssetsTest, AnswersEachAboutThePlaceOfItsTime) {
    folder_.write("model", content_);
    AsyncScope scope;
    auto before = scope.run(assets_.verifiedModelPath());
    auto atTheSameTime = scope.run(assets_.verifiedModelPath());
    runPendingEvents();
    locations_.add(QStringLiteral("whisper"), folder_.makeFolder("installed"));
    EXPECT_EQ(failure(), Kind::modelMissing);
    EXPECT_EQ(runAsync(std::move(before)), folder_.path("model"));
    EXPECT_EQ(runAsync(std::move(atTheSameTime)), folder_.path("model"));
}
