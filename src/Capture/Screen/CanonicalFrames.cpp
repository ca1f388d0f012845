#include "Capture/Screen/CanonicalFrames.h"

#include "Capture/Screen/Png.h"
#include "Capture/Screen/ScreenAssets.h"
#include "Core/Files/OutputFile.h"

using namespace Qt::StringLiterals;

MaterializedFrame CanonicalFrames::materialize(const BufferedFrame& frame) {
    const ScreenPerceptualSignature& signature = frame.signature;
    const Identity identity(signature.displayID, signature.exactFingerprint);
    if (const auto known = byPixels_.find(identity); known != byPixels_.end()) {
        offerToSimilarFrames(known->second, signature.semanticSignals);
        return {.reference = known->second.reference, .reusedAsset = true, .reuseMethod = u"exact-alias"_s};
    }

    std::optional<ScreenSimilarityDecision> decision;
    if (const Keyframe* const candidate = candidateFor(signature)) {
        decision = ScreenSimilarityClassifier::compare(candidate->signature, signature, policy_);
        if (decision->mayReuseCanonicalAsset()) {
            byPixels_.emplace(identity, *candidate);
            return {candidate->reference, true, u"deterministic-near-duplicate"_s, decision};
        }
    }

    const Keyframe keyframe = write(frame);
    byPixels_.emplace(identity, keyframe);
    offerToSimilarFrames(keyframe, signature.semanticSignals);
    return {keyframe.reference, false, u"new-canonical"_s, decision};
}

std::optional<CanonicalFrameReference> CanonicalFrames::reusableReference(
    const ScreenPerceptualSignature& signature) const {
    const auto known = byPixels_.find({signature.displayID, signature.exactFingerprint});
    if (known != byPixels_.end()) return known->second.reference;
    const Keyframe* const candidate = candidateFor(signature);
    if (!candidate) return std::nullopt;
    const auto decision = ScreenSimilarityClassifier::compare(candidate->signature, signature, policy_);
    return decision.mayReuseCanonicalAsset() ? std::optional(candidate->reference) : std::nullopt;
}

void CanonicalFrames::forgetLikenesses(quint32 displayID) {
    std::erase_if(byWindow_, [&](const auto& entry) { return entry.first.first == displayID; });
}

/// The picture of the same window with which the frame is worth comparing.
const CanonicalFrames::Keyframe* CanonicalFrames::candidateFor(const ScreenPerceptualSignature& signature) const {
    if (!policy_.nearDuplicateAssetReuseEnabled || !signature.semanticSignals.areComplete()) return nullptr;
    const auto found = byWindow_.find({signature.displayID, *signature.semanticSignals.scopeFingerprint});
    return found == byWindow_.end() ? nullptr : &found->second;
}

/// The same pixels may now belong to another window than when they were kept.
void CanonicalFrames::offerToSimilarFrames(Keyframe keyframe, const ScreenSemanticSignals& signals) {
    if (!signals.areComplete()) return;
    keyframe.signature.semanticSignals = signals;
    byWindow_.insert_or_assign({keyframe.signature.displayID, *signals.scopeFingerprint}, std::move(keyframe));
}

CanonicalFrames::Keyframe CanonicalFrames::write(const BufferedFrame& frame) {
    const QString id =
        u"screen-frame-%1-display-%2"_s.arg(++canonicalFrameIndex_, 3, 10, QChar(u'0')).arg(frame.displayID());
    const QString relativePath = ScreenAssets::keyframes + u'/' + id + u".png"_s;
    const QString path = sessionFolder_ + u'/' + relativePath;
    Files::write(path, frame.png.isEmpty() ? Png::encode(frame.image) : frame.png, Storage::temporary);
    assets_.push_back({
        .id = id,
        .kind = u"screen.canonical-frame"_s,
        .sourcePath = path,
        .relativePath = relativePath,
        .mimeType = u"image/png"_s,
        .capturedAtMs = frame.offsetMs,
    });
    return {{id, relativePath}, frame.signature};
}
