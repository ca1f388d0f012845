#include "Bundle/VisualEvidence/VisualEvidenceAssets.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::Field;

namespace {

const QUuid sourceEvent(1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);

BundleAssetSource source(const QString& id, const QString& path, std::optional<qint64> capturedAtMs = {},
                         const QString& kind = u"screen.canonical-frame"_s) {
    return {.id = id, .kind = kind, .sourcePath = path, .mimeType = u"image/png"_s, .capturedAtMs = capturedAtMs};
}

SessionEvent event(qint64 seq, qint64 offsetMs, const std::optional<QString>& contextRef,
                   const JSONValue::Object& payload = {}) {
    return {.id = QUuid::createUuid(),
            .seq = seq,
            .offsetMs = offsetMs,
            .contextRef = contextRef,
            .assetRefs = {u"a"_s},
            .payload = payload};
}

auto picturesOf(const std::vector<BundleAssetSource>& sources, const std::vector<SessionEvent>& events = {},
                const std::vector<ContextSnapshot>& contexts = {}, const StopCheck& check = {}) {
    return makeVisualEvidenceAssets(BundledRecording({.events = events, .contexts = contexts, .assets = sources}),
                                    check);
}

}  // namespace

TEST(VisualEvidenceAssets, TakesThePicturesThatAreThere) {
    const TemporaryFolder folder;
    const QString file = folder.write(u"a.png", "12345");
    BundleAssetSource text = source(u"text"_s, file, {}, u"screen.local-ocr"_s);
    text.mimeType = u"application/json"_s;
    const auto assets = picturesOf(
        {source(u"frame-display-2"_s, file), source(u"missing"_s, folder.path(u"missing")),
         source(u"empty"_s, folder.write(u"empty.png", "")), source(u"link"_s, folder.makeLink(u"link", file)),
         source(u"folder"_s, folder.path()), text, source(u"copied"_s, file, {}, u"clipboard.image"_s),
         source(u"added"_s, file, {}, u"My.ScreenShot"_s)});
    ASSERT_THAT(assets, ElementsAre(Field(&AgentVisualEvidenceAsset::id, u"frame-display-2"_s),
                                    Field(&AgentVisualEvidenceAsset::id, u"added"_s)));
    EXPECT_EQ(assets[0].byteSize, 5);
    EXPECT_EQ(assets[0].displayID, 2);
}

TEST(VisualEvidenceAssets, FindsOutWhatWasInFront) {
    const TemporaryFolder folder;
    const std::vector<ContextSnapshot> contexts{{.id = u"b"_s, .offsetMs = 1000}, {.id = u"a"_s, .offsetMs = 3000}};
    SessionEvent made = event(9, 9, u"made"_s);
    made.id = sourceEvent;
    const struct {
        std::vector<SessionEvent> events;
        std::optional<qint64> capturedAtMs;
        std::optional<QString> contextRef;
    } cases[] = {
        {{event(1, 5, {}), event(3, 0, u"third"_s), event(2, 7, u"second"_s)}, 1000, u"second"_s},
        {{event(1, 5, u"first"_s), made}, 1000, u"made"_s},
        {{event(1, 5, {})}, 2000, u"a"_s},
        {{}, 1999, u"b"_s},
        {{}, {}, {}},
    };
    for (const auto& [events, capturedAtMs, contextRef] : cases) {
        BundleAssetSource frame = source(u"a"_s, folder.write(u"a.png", "x"), capturedAtMs);
        frame.sourceEventID = sourceEvent;
        EXPECT_EQ(picturesOf({frame}, events, contexts).at(0).contextRef, contextRef);
    }
}

TEST(VisualEvidenceAssets, ReadsWhichPicturesShowTheSame) {
    const TemporaryFolder folder;
    const auto stateIn = [&](const std::vector<JSONValue::Object>& payloads) {
        std::vector<SessionEvent> events;
        events.reserve(payloads.size());
        for (const auto& payload : payloads) events.push_back(event(std::ssize(events), 0, {}, payload));
        return picturesOf({source(u"a"_s, folder.write(u"a.png", "x"))}, events).at(0).stableVisualStateID;
    };
    const QString key = u"stableVisualStateID"_s;
    const QString otherKey = u"stableVisualStateId"_s;
    EXPECT_EQ(stateIn({{{key, u"x"_s}, {otherKey, u"y"_s}}}), u"x"_s);
    EXPECT_EQ(stateIn({{{key, u""_s}, {otherKey, u"y"_s}}}), u"y"_s);
    EXPECT_EQ(stateIn({{{key, 7}}, {{key, u"z"_s}}}), u"z"_s);
    EXPECT_EQ(stateIn({{}}), std::nullopt);
}

TEST(VisualEvidenceAssets, StopsWhenAsked) {
    std::stop_source stop;
    stop.request_stop();
    EXPECT_THROW(picturesOf({source(u"a"_s, u"/a"_s)}, {}, {}, stop.get_token()), CancelledError);
}
