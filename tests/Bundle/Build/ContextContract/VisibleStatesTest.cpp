#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <functional>
#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::IsEmpty;

namespace {

/// A complete observation; tests break it in one place.
struct Recording {
    VantleBundleBuildRequest request;

    explicit Recording(const QByteArray& changed = "{}") {
        SessionEvent seen = event(5, u"screen.visible-state"_s, changed);
        seen.source = CaptureChannel::screen;
        seen.assetRefs = {u"frame"_s, u"texts"_s};
        seen.payload.merge(fromJson<JSONValue::Object>(R"({
            "schema": "screen.visible-state/v1", "provenance": "vision-on-device", "inferredInputAction": false,
            "sourceAssetRef": "frame", "ocrAssetRef": "texts", "screenCapturedAtMs": 5000,
            "ocrStatus": "recognized", "observedText": "已保存", "textItems": [
                {"text": "已保存", "confidence": 1, "bounds": {"x": 0, "y": 0.5, "width": 1, "height": 0.1}}]})"_ba));
        request.events = {seen};
        request.assets = {
            {.id = u"frame"_s, .kind = u"screen.keyframe"_s, .mimeType = u"image/png"_s, .capturedAtMs = 5000},
            {.id = u"texts"_s,
             .kind = u"screen.local-ocr"_s,
             .mimeType = u"application/json"_s,
             .capturedAtMs = 5000,
             .sourceEventID = id(5),
             .derivedFrom = {u"frame"_s}}};
    }

    /// What is wrong, without the name of the event.
    std::vector<QString> faults() const {
        std::vector<QString> failures;
        const bool isValid = VisibleStates::validate(request.events[0], EvidenceLookup(request), failures);
        EXPECT_EQ(isValid, failures.empty());
        for (QString& failure : failures) failure.remove(u"Visible state %1: "_s.arg(uuidText(id(5))));
        return failures;
    }
};

QByteArray text(const char* key, qsizetype characters) {
    return "{\"" + QByteArray(key) + "\": \"" + QByteArray("👨‍👩‍👧").repeated(characters) + "\"}";
}

}  // namespace

TEST(VisibleStates, AreAcceptedWhenComplete) {
    for (const QByteArray& changed :
         {QByteArray("{}"), text("observedText", 8000), QByteArray(R"({"textItems": []})"),
          QByteArray(R"({"ocrAssetRef": null, "ocrStatus": "failed", "observedText": ""})")}) {
        EXPECT_THAT(Recording(changed).faults(), IsEmpty()) << changed.first(20).toStdString();
    }
}

TEST(VisibleStates, AreRefusedWithTheReason) {
    const QString malformed = u"invalid schema, source, frame reference, time, OCR status or text budget"_s;
    const QString claims = u"visible state cannot assert an input action or target locator"_s;
    const QString items = u"missing or oversized OCR items"_s;
    const QString badItem = u"invalid OCR text or confidence"_s;
    const QString badBounds = u"invalid normalized OCR bounds"_s;
    const std::pair<QByteArray, std::vector<QString>> cases[] = {
        {R"({"schema": "screen.visible-state/v2"})", {malformed}},
        {R"({"provenance": null})", {malformed}},
        {R"({"inferredInputAction": true})", {malformed}},
        {R"({"sourceAssetRef": "texts"})", {malformed}},
        {R"({"sourceAssetRef": "other"})", {malformed}},
        {R"({"screenCapturedAtMs": 5000.5})", {malformed}},
        {R"({"screenCapturedAtMs": -1})", {malformed}},
        {R"({"ocrStatus": "unsure"})", {malformed}},
        {text("observedText", 8001), {malformed}},
        {R"({"ocrAssetRef": "frame"})", {u"invalid OCR provenance or source reference"_s}},
        {R"({"ocrStatus": "empty"})", {u"unrecognized OCR must not supply text"_s}},
        {R"({"url": null, "textItems": [{}]})", {claims, badItem}},
        {R"({"textItems": {}})", {items}},
        {R"({"textItems": [)" + QByteArray("1,").repeated(160) + "1]}", {items}},
        {R"({"textItems": [{"text": "a", "confidence": 1.01, "bounds": {"x": 0, "y": 0, "width": 0, "height": 0}}]})",
         {badItem}},
        {R"({"textItems": [{"text": "a", "confidence": 1, "bounds": 5}]})", {badItem}},
        {R"({"textItems": [{"text": "a", "confidence": 1, "bounds": {"x": 1.1, "y": 0, "width": 0, "height": 0}}]})",
         {badBounds}},
        {R"({"textItems": [{"text": "a", "bounds": {}}]})", {badItem, badBounds}},
    };
    for (const auto& [changed, faults] : cases) {
        EXPECT_EQ(Recording(changed).faults(), faults) << changed.first(20).toStdString();
    }
}

TEST(VisibleStates, MustFitTheirEventAndTheirFiles) {
    const QString malformed = u"invalid schema, source, frame reference, time, OCR status or text budget"_s;
    const QString wrongTime = u"source frame time is inconsistent with the observation"_s;
    const QString wrongTexts = u"invalid OCR provenance or source reference"_s;
    using Request = VantleBundleBuildRequest;
    const std::pair<std::function<void(Request&)>, std::vector<QString>> cases[] = {
        {[](Request& request) { request.events[0].source = CaptureChannel::interaction; }, {malformed}},
        {[](Request& request) { request.events[0].typeVersion = 2; }, {malformed}},
        {[](Request& request) { request.events[0].assetRefs = {u"texts"_s}; }, {malformed}},
        {[](Request& request) { request.assets.erase(request.assets.begin()); }, {malformed}},
        {[](Request& request) { request.assets[0].mimeType = u"image/jpeg"_s; }, {malformed}},
        {[](Request& request) { request.events[0].offsetMs = 5001; }, {wrongTime}},
        {[](Request& request) { request.assets[0].capturedAtMs = 4999; }, {}},
        {[](Request& request) { request.assets[0].capturedAtMs = 5001; }, {wrongTime}},
        {[](Request& request) { request.assets[0].capturedAtMs.reset(); }, {wrongTime}},
        {[](Request& request) { request.assets[1].capturedAtMs = 5001; }, {wrongTexts}},
        {[](Request& request) { request.assets[1].kind = u"screen.ocr"_s; }, {wrongTexts}},
        {[](Request& request) { request.assets[1].sourceEventID = id(6); }, {wrongTexts}},
        {[](Request& request) { request.assets[1].derivedFrom.clear(); }, {wrongTexts}},
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        Recording recording;
        cases[i].first(recording.request);
        EXPECT_EQ(recording.faults(), cases[i].second) << "case " << i;
    }
}
