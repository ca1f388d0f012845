#include "UI/Media/RecordingNames.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::Pair;

namespace {

VantleBundleMediaItem recording(const QString& id, const QString& kind, std::optional<qint64> capturedAtMs,
                                const std::optional<QString>& provenance = {}) {
    return {.id = id,
            .kind = VantleBundleMediaKind::audio,
            .assetKind = kind,
            .relativePath = u"assets/"_s + id + u".m4a"_s,
            .capturedAtMs = capturedAtMs,
            .status = AssetRecord::Status::present,
            .provenance = provenance};
}

}  // namespace

TEST(RecordingNames, ListTheOriginalsFirst) {
    VantleBundleInspection bundle;
    bundle.mediaItems = {recording(u"z"_s, u"audio"_s, 5000), recording(u"b"_s, u"audio"_s, 1000, u"user-supplement"_s),
                         recording(u"c"_s, u"microphone"_s, {}), recording(u"d"_s, u"Audio.Original"_s, 5000),
                         recording(u"e"_s, u"music"_s, 0)};
    bundle.mediaItems.push_back(recording(u"f"_s, u"audio"_s, 0));
    bundle.mediaItems.back().status = AssetRecord::Status::missing;
    QString ids;
    for (const VantleBundleMediaItem& item : RecordingNames::sourceAudioItems(bundle)) ids += item.id;
    EXPECT_EQ(ids, u"dzceb"_s);
}

TEST(RecordingNames, FollowTheTitleInTheLanguageOfTheRecording) {
    VantleBundleInspection bundle;
    bundle.mediaItems = {recording(u"1"_s, u"audio"_s, 5), recording(u"2"_s, u"audio"_s, 9),
                         recording(u"3"_s, u"music"_s, 0)};
    for (const VantleBundleMediaItem& item : bundle.mediaItems) {
        bundle.assetRecords.push_back({.id = item.id, .relativePath = item.relativePath});
    }
    bundle.assetRecords.push_back({.id = u"4"_s, .relativePath = u"assets/audio/EXPENSES recording.m4a"_s});

    bundle.manifest.session.localeIdentifier = u"en_US"_s;
    const auto english = RecordingNames::recordingDisplayPaths(bundle, nullptr, u"Expenses"_s);
    EXPECT_THAT(english, ElementsAre(Pair(u"1"_s, u"assets/audio/Expenses recording 2.m4a"_s),
                                     Pair(u"2"_s, u"assets/audio/Expenses recording 3.m4a"_s)));
    EXPECT_EQ(RecordingNames::displayName(english, u"2"_s, {}), u"Expenses recording 3.m4a"_s);
    EXPECT_EQ(RecordingNames::displayName(english, u"3"_s, u"assets/3.m4a"_s), u"3.m4a"_s);

    bundle.manifest.session.localeIdentifier = u"zh-Hans-CN"_s;
    EXPECT_EQ(RecordingNames::recordingDisplayPaths(bundle, nullptr, u"报销"_s).at(u"1"_s),
              u"assets/audio/报销的录音.m4a"_s);
}
