#include "Core/Files/VantleFileHash.h"
#include "Core/Text/AppPersona.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include <QCoreApplication>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// The pictures that the application is delivered with.
class DeliveredArtworkTest : public testing::TestWithParam<AppPersona> {
  protected:
    const QString root = QCoreApplication::applicationDirPath() + u"/CharacterMotionV2/"_s;
};

}  // namespace

TEST_P(DeliveredArtworkTest, HasEveryPictureThatTheCharacterNeeds) {
    static QStringList warnings;
    warnings.clear();
    const auto before =
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& text) { warnings += text; });
    OrvelCharacterArtworkStore store(root);
    for (const QString& name : requiredRuntimeAssetNames(GetParam())) {
        EXPECT_FALSE(store.image(name).isNull()) << qPrintable(name);
    }
    EXPECT_FALSE(store.geometry(assetName(GetParam(), u"OrvelCompanion"_s))->notebook.empty());
    qInstallMessageHandler(before);
    EXPECT_TRUE(warnings.isEmpty()) << qPrintable(warnings.join(u'\n'));
}

TEST_P(DeliveredArtworkTest, HasAPackWhosePicturesAreTheOnesThatItNames) {
    const QString folder = root + rawValue(GetParam());
    const auto pack = OrvelCharacterFramePack::read(folder);
    auto sequences = pack.loadSequences(folder);
    sequences.clips.push_back(sequences.neutral);
    for (const OrvelFrameSequence& sequence : sequences.clips) {
        for (const auto& [name, picture] : sequence.resources) {
            EXPECT_EQ(VantleFileHash::hexDigest(folder + u'/' + picture.path), picture.sha256) << qPrintable(name);
        }
    }
    EXPECT_FALSE(QImage(OrvelCharacterFramePack::containedURL(pack.badge, folder)).isNull());
}

INSTANTIATE_TEST_SUITE_P(Characters, DeliveredArtworkTest, testing::Values(AppPersona::orvel, AppPersona::irvessa));
