#include "Bundle/Build/ContextContract/VisibleStates.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// The members of an observation that have the right form; null or nothing for the others.
struct Observation {
    const SessionEvent& event;
    const EvidenceLookup& recording;

    const JSONValue& value(const QString& key) const { return valueIn(event.payload, key); }

    /// The file, when the observation names it and its event refers to it.
    const BundleAssetSource* asset(const QString& key) const {
        const QString* id = value(key).string();
        const bool isReferred = id && std::ranges::any_of(event.assetRefs, [&](const QString& reference) {
                                    return Text::sameText(reference, *id);
                                });
        return isReferred ? recording.asset(*id) : nullptr;
    }
    const BundleAssetSource* frame() const { return asset(u"sourceAssetRef"_s); }
    std::optional<qint64> capturedAtMs() const { return value(u"screenCapturedAtMs"_s).wholeNumber(); }

    bool isWellFormed() const {
        static const JSONValue::Array statuses{u"recognized"_s, u"empty"_s, u"failed"_s, u"skipped"_s};
        const QString* text = value(u"observedText"_s).string();
        return event.source == CaptureChannel::screen && event.typeVersion == 1 &&
               value(u"schema"_s) == JSONValue(VisibleStates::schema) &&
               value(u"provenance"_s) == JSONValue(u"vision-on-device"_s) &&
               value(u"inferredInputAction"_s) == JSONValue(false) && frame() && frame()->mimeType == u"image/png" &&
               capturedAtMs() >= 0 && std::ranges::count(statuses, value(u"ocrStatus"_s)) > 0 && text &&
               !Text::hasMoreCharactersThan(*text, 8000);
    }

    bool hasFrameOfItsTime() const {
        return capturedAtMs() == event.offsetMs && frame()->capturedAtMs && frame()->capturedAtMs <= capturedAtMs();
    }

    /// The file with the recognised texts is optional.
    bool hasValidTextFile() const {
        if (!value(u"ocrAssetRef"_s).string()) return true;
        const BundleAssetSource* texts = asset(u"ocrAssetRef"_s);
        return texts && texts->kind == u"screen.local-ocr" && texts->mimeType == u"application/json" &&
               texts->capturedAtMs == capturedAtMs() && texts->sourceEventID == event.id &&
               std::ranges::any_of(texts->derivedFrom,
                                   [&](const QString& source) { return Text::sameText(source, frame()->id); });
    }

    bool hasUnrecognizedText() const {
        return value(u"ocrStatus"_s) != JSONValue(u"recognized"_s) && value(u"observedText"_s) != JSONValue(u""_s);
    }

    bool claimsActionOrTarget() const {
        static const QStringList keys{u"id"_s,
                                      u"actionId"_s,
                                      u"kind"_s,
                                      u"actionType"_s,
                                      u"targetLocatorRefs"_s,
                                      u"targetLocators"_s,
                                      u"targetLocator"_s,
                                      u"workspacePath"_s,
                                      u"documentPath"_s,
                                      u"filePath"_s,
                                      u"repositoryPath"_s,
                                      u"url"_s,
                                      u"documentID"_s,
                                      u"conversationID"_s,
                                      u"inputAssetRefs"_s,
                                      u"outputAssetRefs"_s,
                                      u"evidenceAssetRefs"_s,
                                      u"attributes"_s};
        return std::ranges::any_of(keys, [&](const QString& key) { return event.payload.contains(key); });
    }
};

bool isShare(const JSONValue* value) {
    return value && value->number() && *value->number() >= 0 && *value->number() <= 1;
}

bool hasTextAndConfidence(const JSONValue& item) {
    const JSONValue* text = item.member(u"text"_s);
    return text && text->string() && !Text::hasMoreCharactersThan(*text->string(), 2000) &&
           isShare(item.member(u"confidence"_s));
}

bool isInsidePicture(const JSONValue& bounds) {
    const QStringList edges{u"x"_s, u"y"_s, u"width"_s, u"height"_s};
    return std::ranges::all_of(edges, [&](const QString& edge) { return isShare(bounds.member(edge)); });
}

}  // namespace

bool VisibleStates::validate(const SessionEvent& event, const EvidenceLookup& recording,
                             std::vector<QString>& failures) {
    bool isValid = true;
    const auto fail = [&](const QString& reason) {
        failures.push_back(u"Visible state %1: %2"_s.arg(uuidText(event.id), reason));
        isValid = false;
    };

    const Observation observation{event, recording};
    if (!observation.isWellFormed()) {
        fail(u"invalid schema, source, frame reference, time, OCR status or text budget"_s);
        return false;
    }
    if (!observation.hasFrameOfItsTime()) fail(u"source frame time is inconsistent with the observation"_s);
    if (!observation.hasValidTextFile()) {
        fail(u"invalid OCR provenance or source reference"_s);
        return false;
    }
    if (observation.hasUnrecognizedText()) fail(u"unrecognized OCR must not supply text"_s);
    if (observation.claimsActionOrTarget()) fail(u"visible state cannot assert an input action or target locator"_s);

    const auto* items = observation.value(u"textItems"_s).array();
    if (!items || items->size() > 160) {
        fail(u"missing or oversized OCR items"_s);
        return false;
    }
    for (const JSONValue& item : *items) {
        const JSONValue* bounds = item.member(u"bounds"_s);
        const bool hasBounds = bounds && bounds->object();
        if (!hasBounds || !hasTextAndConfidence(item)) fail(u"invalid OCR text or confidence"_s);
        if (hasBounds && !isInsidePicture(*bounds)) fail(u"invalid normalized OCR bounds"_s);
    }
    return isValid;
}
