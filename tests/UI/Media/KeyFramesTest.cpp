#include "UI/Media/KeyFrames.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Status = AssetRecord::Status;

namespace {

VantleBundleMediaItem screenshot(const QString& id, const QString& kind, const QString& path = {},
                                 Status status = Status::present) {
    return {
        .id = id, .kind = VantleBundleMediaKind::screenshot, .assetKind = kind, .relativePath = path, .status = status};
}

QString idsOf(const KeyFrames::Items& items) {
    QString ids;
    for (const VantleBundleMediaItem& item : items) ids += item.id;
    return ids;
}

AgentVisualEvidencePlan plan(const QString& ids) {
    AgentVisualEvidencePlan result;
    for (const QChar id : ids) result.frameManifestEntries.push_back({.assetID = id});
    return result;
}

}  // namespace

TEST(KeyFrames, AreThoseOfThePlanOrElseTheNearestToThem) {
    const VantleBundleMediaItem crop = screenshot(u"a"_s, u"focus.crop"_s);
    const VantleBundleMediaItem byKind = screenshot(u"b"_s, u"screen.KeyFrame"_s);
    const VantleBundleMediaItem byPath = screenshot(u"c"_s, u"screen"_s, u"assets/screens/Keyframes/1.png"_s);
    const VantleBundleMediaItem missing = screenshot(u"d"_s, u"screen.keyframe"_s, {}, Status::missing);
    const struct {
        KeyFrames::Items screenshots;
        std::optional<AgentVisualEvidencePlan> plan;
        QString expected;
    } cases[] = {
        {{crop, byKind, byPath, missing}, {}, u"bc"_s},
        {{crop, byKind, byPath, missing}, plan(u"caxdc"_s), u"ca"_s},
        {{crop, byKind, byPath, missing}, plan(u"dx"_s), u"bc"_s},
        {{crop, missing}, {}, u"a"_s},
        {{missing}, plan(u"d"_s), {}},
    };
    for (const auto& [screenshots, plan, expected] : cases) {
        VantleBundleInspection bundle;
        bundle.mediaItems = screenshots;
        bundle.visualEvidencePlan = plan;
        EXPECT_EQ(idsOf(KeyFrames::allKeyFrames(bundle)), expected);
    }
}

TEST(KeyFrames, ShowAFewOfMany) {
    const std::pair<QString, QString> cases[] = {
        {{}, {}}, {u"012345"_s, u"012345"_s}, {u"0123456"_s, u"012456"_s}, {u"0123456789"_s, u"024579"_s}};
    for (const auto& [all, expected] : cases) {
        KeyFrames::Items items;
        for (const QChar id : all) items.push_back(screenshot(id, {}));
        EXPECT_EQ(idsOf(KeyFrames::representatives(items)), expected);
    }
}
