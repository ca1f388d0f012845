#include "Bundle/Build/AssetDerivationGraph.h"
#include "Bundle/Build/BundleReferenceChecks.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::ElementsAreArray;

TEST(BundleReferenceChecks, NamesEachReferenceThatLeadsNowhere) {
    const QUuid event = id(1);
    const QUuid lostEvent = id(2);
    const VantleBundleBuildRequest request{
        .events = {{.id = event, .assetRefs = {u"z"_s, u"picture"_s, u"b"_s, u"z"_s}, .riskFindingRefs = {u"r"_s}}},
        .assets = {{.id = u"picture"_s,
                    .sourceEventID = lostEvent,
                    .derivedFrom = {u"y"_s, u"picture"_s},
                    .riskFindingRefs = {u"known"_s, u"s"_s}}}};
    const std::vector<RiskFinding> findings{{.id = u"known"_s, .eventID = lostEvent, .assetID = u"x"_s},
                                            {.id = u"other"_s, .eventID = event, .assetID = u"picture"_s}};

    EXPECT_THAT(BundleReferenceChecks::failureReasons(request, findings),
                ElementsAre(u"Timeline references unknown asset id: b"_s, u"Timeline references unknown asset id: z"_s,
                            u"Asset picture references unknown source event: 00000002-0000-0000-0000-000000000000"_s,
                            u"Asset picture derives from unknown asset id: y"_s,
                            u"Asset picture references unknown risk finding id: s"_s,
                            u"Asset picture has an invalid derivedFrom self reference"_s,
                            u"Event 00000001-0000-0000-0000-000000000000 references unknown risk finding id: r"_s,
                            u"Risk finding known references unknown event id: "
                            "00000002-0000-0000-0000-000000000000"_s,
                            u"Risk finding known references unknown asset id: x"_s));
}

TEST(AssetDerivationGraph, NamesEachCircleOnce) {
    const auto asset = [](const QString& id, const std::vector<QString>& derivedFrom) {
        return BundleAssetSource{.id = id, .derivedFrom = derivedFrom};
    };
    const std::pair<std::vector<BundleAssetSource>, std::vector<QString>> cases[] = {
        {{asset(u"a"_s, {u"b"_s, u"c"_s}), asset(u"b"_s, {u"c"_s}), asset(u"c"_s, {})}, {}},
        {{asset(u"b"_s, {u"a"_s}), asset(u"a"_s, {u"b"_s})}, {u"Asset derivedFrom cycle detected: a -> b -> a"_s}},
        {{asset(u"start"_s, {u"x"_s}), asset(u"x"_s, {u"z"_s, u"y"_s}), asset(u"y"_s, {u"x"_s}),
          asset(u"z"_s, {u"y"_s})},
         {u"Asset derivedFrom cycle detected: x -> y -> x"_s}},
    };
    for (const auto& [assets, failures] : cases) {
        EXPECT_THAT(validateAssetDerivationGraph(assets), ElementsAreArray(failures));
    }

    std::vector<BundleAssetSource> longCircle(10'000);
    for (std::size_t i = 0; i < longCircle.size(); ++i) {
        longCircle[i] = asset(QString::number(i), {QString::number((i + 1) % longCircle.size())});
    }
    EXPECT_EQ(validateAssetDerivationGraph(longCircle).size(), 1U);
}
