#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Models/Capture/FocusGesture.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/Text/AppText.h"

#include <gmock/gmock.h>

TEST(ErrorTexts, CarryTheirValuesUnchanged) {
    EXPECT_STREQ(VantleBundleError::zipTimedOut(120).what(), "zip exceeded its 120.0-second wall-clock deadline");
    EXPECT_STREQ(VantleBundleError::buildTimedOut(0.25).what(),
                 "bundle build exceeded its 0.25-second end-to-end deadline");
    EXPECT_STREQ(VantleBundleError::zipFailed(-1, QStringLiteral("%1 %2")).what(), "zip failed with status -1: %1 %2");
    EXPECT_STREQ(CaptureSessionError::collectorFailed(CaptureChannel::interaction, {}).what(),
                 "The interaction collector failed: ");
}

TEST(ErrorTexts, AreChineseInAChineseWindow) {
    AppText::readFrom({.preferredLanguages = [] { return QStringList(QStringLiteral("zh-CN")); }});
    const QString reason = QStringLiteral("磁盘已满。");
    for (const QString& text :
         {CaptureSessionError::unableToCreateWorkingDirectory(reason).message(),
          CaptureSessionError::collectorFailed(CaptureChannel::microphone, reason).message(),
          CaptureSessionError::sessionAlreadyRunning().message(), VantleBundleError::zipFailed(28, reason).message(),
          VantleBundleError::buildTimedOut(120).message(),
          FileTranscriptionError(FileTranscriptionError::Kind::checkpointMismatch).message()}) {
        EXPECT_THAT(text.toStdString(), testing::Not(testing::ContainsRegex("[A-Za-z]")));
    }
    AppText::readFrom({});
}

TEST(ErrorTexts, OnlyMissingScreenEvidenceIsExplained) {
    FocusCaptureAssets assets{.errorMessage = QStringLiteral("M")};
    EXPECT_EQ(assets.screenEvidenceGapDetail(), std::nullopt);
    assets.freshness = ScreenObservationFreshness::unavailable;
    EXPECT_EQ(assets.screenEvidenceGapDetail(), QStringLiteral("M"));
    assets.errorMessage.reset();
    EXPECT_EQ(assets.screenEvidenceGapDetail(),
              QStringLiteral("No fresh screen frame was captured for the focus gesture."));
}
