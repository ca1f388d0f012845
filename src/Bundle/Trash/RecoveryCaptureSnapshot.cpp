#include "Bundle/Trash/RecoveryCaptureSnapshot.h"

#include "Bundle/Trash/RecoveryPaths.h"
#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"

#include <algorithm>

namespace {

RecoveryStoreError unsafePath() { return RecoveryStoreError(RecoveryStoreError::Kind::unsafePath); }

RecoveryCaptureSnapshot::Asset stored(const CapturedAsset& asset, const QString& folder) {
    const QString path = RecoveryPaths::contained(asset.relativePath, folder);
    if (Paths::clean(asset.sourcePath) != path) throw unsafePath();
    RecoveryCaptureSnapshot::Asset result{asset};
    result.sourcePath.clear();
    return result;
}

CapturedAsset captured(CapturedAsset asset, const QString& folder) {
    asset.sourcePath = RecoveryPaths::contained(asset.relativePath, folder);
    return asset;
}

QString relativeAudioPath(const CaptureSessionResult& capture, const QString& audioPath) {
    const QString path = Paths::clean(audioPath);
    const auto isAudio = [&path](const CapturedAsset& asset) { return Paths::clean(asset.sourcePath) == path; };
    const auto audio = std::ranges::find_if(capture.assets, isAudio);
    if (audio == capture.assets.end()) throw unsafePath();
    return audio->relativePath;
}

}  // namespace

RecoveryCaptureSnapshot::RecoveryCaptureSnapshot(const CaptureSessionResult& capture, QString nameDraft,
                                                 bool wasRerecording)
    : descriptor(capture.descriptor),
      completeness(capture.completeness),
      stopReason(capture.stopReason),
      events(capture.events),
      transcript(capture.transcript),
      contexts(capture.contexts),
      riskFindings(capture.riskFindings),
      failureReasons(capture.failureReasons),
      warnings(capture.warnings),
      capturePolicy(capture.capturePolicy),
      nameDraft(std::move(nameDraft)),
      wasRerecording(wasRerecording) {
    for (const CapturedAsset& asset : capture.assets) assets.push_back(stored(asset, capture.workingDirectory));
    if (capture.audioPath) audioRelativePath = relativeAudioPath(capture, *capture.audioPath);
}

CaptureSessionResult RecoveryCaptureSnapshot::capture(const QString& folder) const {
    CaptureSessionResult result{.descriptor = descriptor,
                                .workingDirectory = folder,
                                .completeness = completeness,
                                .stopReason = stopReason,
                                .events = events,
                                .transcript = transcript,
                                .contexts = contexts,
                                .riskFindings = riskFindings,
                                .failureReasons = failureReasons,
                                .warnings = warnings,
                                .capturePolicy = capturePolicy};
    for (const Asset& asset : assets) result.assets.push_back(captured(asset, folder));
    if (audioRelativePath) result.audioPath = RecoveryPaths::contained(*audioRelativePath, folder);
    return result;
}

void RecoveryCaptureSnapshot::describe(JsonMembers& json) {
    json.member("descriptor", descriptor);
    json.member("completeness", completeness);
    json.member("stopReason", stopReason);
    json.member("events", events);
    json.member("transcript", transcript);
    json.member("contexts", contexts);
    json.member("assets", assets);
    json.member("riskFindings", riskFindings);
    json.member("failureReasons", failureReasons);
    json.member("audioRelativePath", audioRelativePath);
    json.member("warnings", warnings);
    json.member("capturePolicy", capturePolicy);
    json.member("nameDraft", nameDraft);
    json.member("wasRerecording", wasRerecording);
}

void RecoveryCaptureSnapshot::Asset::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("kind", kind);
    json.member("relativePath", relativePath);
    json.member("mimeType", mimeType);
    json.member("capturedAtMs", capturedAtMs);
    json.member("sourceEventID", sourceEventID);
    json.member("derivedFrom", derivedFrom);
    json.member("riskFindingRefs", riskFindingRefs);
}
