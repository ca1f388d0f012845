#include "Capture/Screen/KeptFrames.h"

using namespace Qt::StringLiterals;

JSONValue::Object KeptFrame::payload() const {
    JSONValue::Object payload{{u"displayID"_s, displayID}, {u"screenCapturedAtMs"_s, offsetMs}};
    payload[u"assetRef"_s] = keyframe ? JSONValue(keyframe->reference.id) : JSONValue();
    payload[u"reusedAsset"_s] = keyframe && keyframe->reusedAsset;
    if (!keyframe) {
        payload[u"materializationError"_s] = error;
        return payload;
    }
    payload[u"reuseMethod"_s] = keyframe->reuseMethod;
    if (keyframe->similarityDecision) payload.merge(keyframe->similarityDecision->payload());
    return payload;
}

std::vector<QString> KeptFrames::assetRefs() const {
    std::vector<QString> refs;
    for (const KeptFrame& frame : frames) {
        if (frame.keyframe) refs.push_back(frame.keyframe->reference.id);
    }
    return refs;
}

QStringList KeptFrames::errors() const {
    QStringList errors;
    for (const KeptFrame& frame : frames) {
        if (!frame.keyframe) errors << u"Display "_s + QString::number(frame.displayID) + u": "_s + frame.error;
    }
    return errors;
}
