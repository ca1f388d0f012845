#include "Bundle/Editing/RevisionRequest.h"

#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Bundle/TaskRecordingNaming.h"
#include "Core/InParallel.h"
#include "Core/Models/Session/ContainedPicture.h"
#include "Core/Models/Session/FormerPictures.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using AssetIDs = RevisionRemoval::AssetIDs;

/// The time line of the old bundle, with references that the revision can keep.
class Timeline {
  public:
    Timeline(const VantleBundleInspection& source, const RevisionRemoval& removal,
             const AssetReferenceResolver& resolver)
        : startMs_(TaskRecordingNaming::supplementaryStartOffset(source.manifest.session, source.timeline)) {
        for (const AssetRecord& asset : source.assetRecords) {
            if (!removal.removedAssetIDs.contains(asset.id) && !resolver.resolve(asset.id)) lost_.insert(asset.id);
        }
        for (const BundleTimelineEntry& entry : source.timeline) {
            if (!removal.removedEventIDs.contains(entry.event.id)) replay(entry.event, removal, resolver);
        }
    }

    /// What could not be carried over, although the user did not remove it.
    const AssetIDs& lostAssetIDs() const { return lost_; }
    const std::set<QUuid>& eventsOfLostAssets() const { return eventsOfLost_; }

    void addGap(const QString& reason, const QString& detail, const std::set<QUuid>& eventIDs,
                const AssetIDs& assetIDs) {
        std::set<QString> eventRefs;
        for (const QUuid& id : eventIDs) eventRefs.insert(uuidText(id));
        add({.id = QUuid::createUuid(),
             .type = SessionEvent::gapType,
             .offsetMs = startMs_,
             .payload = {{u"schema"_s, u"bundle.revision.gap"_s},
                         {u"category"_s, u"visual-evidence"_s},
                         {u"reason"_s, reason},
                         {u"detail"_s, detail},
                         {u"startMs"_s, startMs_},
                         {u"affectedEventRefs"_s, std::vector<QString>(eventRefs.begin(), eventRefs.end())},
                         {u"removedAssetIDs"_s, std::vector<QString>(assetIDs.begin(), assetIDs.end())},
                         {u"provenance"_s, u"user-authored"_s}}});
    }

    void add(const StagedSupplement& supplement) {
        const BundleAssetSource& asset = supplement.asset;
        SessionEvent event{.id = asset.sourceEventID.value_or(QUuid()),
                           .type = supplementType,
                           .offsetMs = asset.capturedAtMs.value_or(startMs_),
                           .durationMs = supplement.durationMs,
                           .assetRefs = {asset.id},
                           .riskFindingRefs = asset.riskFindingRefs,
                           .payload = {{u"schema"_s, u"bundle.user-supplement"_s},
                                       {u"kind"_s, supplement.isAudio() ? u"audio"_s : u"screenshot"_s},
                                       {u"provenance"_s, u"user-supplement"_s},
                                       {u"originalFileName"_s, supplement.originalFileName},
                                       {u"importedAt"_s, isoText(supplement.importedAt)}}};
        setWords(event, supplement.transcript);
        if (supplement.mayBeFromLoudspeakers) event.payload[u"mayBeFromLoudspeakers"_s] = true;
        add(std::move(event));
    }

    /// Of a recording that an earlier revision has added.
    void correctWords(const QString& assetID, const std::optional<SpokenText>& words) {
        for (SessionEvent& event : events_) {
            const bool isIt = event.type == supplementType && std::ranges::count(event.assetRefs, assetID) > 0;
            if (isIt) setWords(event, words);
        }
    }

    std::vector<SessionEvent> take() { return std::move(events_); }

  private:
    inline static const QString supplementType = u"bundle.user-supplement"_s;

    /// The user may have deleted all words: then nobody knows any.
    static void setWords(SessionEvent& event, const std::optional<SpokenText>& words) {
        event.payload.erase(u"transcript"_s);
        if (!words || Text::isBlank(words->words)) return;
        event.payload[u"transcript"_s] = JSONValue::fromQJson(toJson(*words));
    }

    void replay(SessionEvent event, const RevisionRemoval& removal, const AssetReferenceResolver& resolver) {
        AssetIDs lost;
        for (const QString& id : event.assetRefs) {
            if (!removal.removedAssetIDs.contains(id) && !resolver.resolve(id)) lost.insert(id);
        }
        const auto hasOnlyStandIn = [&](const QString& id) { return resolver.hasOnlyStandIn(id); };
        const auto picture = ContainedPicture::of(event);
        // What stands for one of the two pictures does not show the other.
        if (picture && (hasOnlyStandIn(picture->earlier) || hasOnlyStandIn(picture->later))) return;
        std::vector<QString> former;
        if (std::ranges::any_of(event.assetRefs, hasOnlyStandIn)) {
            for (const QString& id : event.assetRefs) {
                if (const auto survivor = resolver.resolve(id)) former.push_back(hasOnlyStandIn(id) ? id : *survivor);
            }
        }
        event.assetRefs = resolver.resolveAll(event.assetRefs);
        for (auto& [key, value] : event.payload) value = resolver.rewritePayload(std::move(value), lost);
        if (!former.empty()) event.payload[FormerPictures::key] = former;
        if (!lost.empty()) eventsOfLost_.insert(event.id);
        lost_.merge(lost);
        lastSeq_ = std::max(lastSeq_, event.seq);
        events_.push_back(std::move(event));
    }

    void add(SessionEvent event) {
        if (qAddOverflow<qint64>(lastSeq_, 1, &lastSeq_)) {
            throw VantleBundleRevisionError::unsafeSourceAsset(u"timeline sequence overflow"_s);
        }
        event.seq = lastSeq_;
        event.source = CaptureChannel::application;
        events_.push_back(std::move(event));
    }

    const qint64 startMs_;
    std::vector<SessionEvent> events_;
    qint64 lastSeq_ = -1;
    AssetIDs lost_;
    std::set<QUuid> eventsOfLost_;
};

/// The event that an asset came from: the one it names or, for want of that, the only one that refers to it.
class SourceEvents {
  public:
    explicit SourceEvents(const std::vector<BundleTimelineEntry>& timeline) {
        for (const BundleTimelineEntry& entry : timeline) {
            ids_.insert(entry.event.id);
            for (const QString& assetID : entry.event.assetRefs) idsByAsset_[assetID].insert(entry.event.id);
        }
    }

    std::optional<QUuid> of(const AssetRecord& asset) const {
        if (asset.sourceEventID && ids_.contains(*asset.sourceEventID)) return asset.sourceEventID;
        const auto referring = idsByAsset_.find(asset.id);
        const bool isOnlyOne = referring != idsByAsset_.end() && referring->second.size() == 1;
        return isOnlyOne ? *referring->second.begin() : asset.sourceEventID;
    }

  private:
    std::set<QUuid> ids_;
    std::map<QString, std::set<QUuid>, Text::Less> idsByAsset_;
};

std::vector<BundleAssetSource> survivingAssets(const VantleBundleInspection& source, const RevisionRemoval& removal,
                                               const AssetReferenceResolver& resolver) {
    const SourceEvents events(source.timeline);
    std::vector<BundleAssetSource> assets;
    for (const AssetRecord& asset : source.assetRecords) {
        if (asset.status != AssetRecord::Status::present || removal.removedAssetIDs.contains(asset.id)) continue;
        std::vector<QString> derivedFrom = resolver.resolveAll(asset.derivedFrom);
        std::erase_if(derivedFrom, [&](const QString& id) { return Text::sameText(id, asset.id); });
        assets.push_back({.id = asset.id,
                          .kind = asset.kind,
                          .relativePath = asset.relativePath,
                          .mimeType = asset.mimeType,
                          .capturedAtMs = asset.capturedAtMs,
                          .sourceEventID = events.of(asset),
                          .derivedFrom = std::move(derivedFrom),
                          .riskFindingRefs = asset.riskFindingRefs});
    }
    return assets;
}

std::vector<RiskFinding> riskFindings(const VantleBundleInspection& source, const AssetReferenceResolver& resolver,
                                      const std::vector<StagedSupplement>& supplements) {
    std::vector<RiskFinding> findings = source.manifest.riskFindings;
    for (RiskFinding& finding : findings) {
        if (finding.assetID) finding.assetID = resolver.resolve(*finding.assetID);
    }
    for (const StagedSupplement& supplement : supplements) {
        const BundleAssetSource& asset = supplement.asset;
        for (const QString& id : asset.riskFindingRefs) {
            findings.push_back(
                {.id = id,
                 .category = u"bundle.revision.user-supplement"_s,
                 .severity = RiskFinding::Severity::notice,
                 .message = u"User-supplement screenshot must remain available in the derived Agent view."_s,
                 .eventID = asset.sourceEventID,
                 .assetID = asset.id});
        }
    }
    return findings;
}

QString joined(const AssetIDs& ids) { return QStringList(ids.begin(), ids.end()).join(u", "_s); }

/// The words in which somebody explains what a recording lacks would stand among ours in the documents for agents.
void leaveOutExplanations(VantleBundleBuildRequest& request) {
    using namespace TranscriptionFailures;
    for (SessionEvent& event : request.events) {
        if (event.type == SessionEvent::gapType) event.payload.erase(u"detail"_s);
    }
    for (QString& failure : request.failureReasons) {
        const bool isOurs = tellOfUncertainTranscript({failure}) || tellOfLostNarration({failure});
        if (isOne(failure) && !isOurs) failure = reason(u"The reason is not known."_s);
    }
}

}  // namespace

VantleBundleBuildRequest reconstructedRequest(const VantleBundleDraft& draft, const RevisionRemoval& removal,
                                              const std::vector<StagedSupplement>& supplements,
                                              const VantleBundleMaterializationSession& session, const QString& folder,
                                              const StopCheck& check) {
    const VantleBundleInspection& source = draft.source();
    const BundleManifest& manifest = source.manifest;
    const AssetReferenceResolver resolver(source.assetRecords, removal);
    Timeline timeline(source, removal, resolver);
    for (const auto& [assetID, words] : draft.correctedWords()) timeline.correctWords(assetID, draft.wordsIn(assetID));
    const AssetIDs lost = timeline.lostAssetIDs();
    const AssetIDs& required = removal.requiredRemovedAssetIDs;

    VantleBundleBuildRequest request{
        .session = manifest.session,
        .title = draft.title(),
        .transcript = source.transcript,
        .contexts = source.contextDocument ? source.contextDocument->observedContexts : manifest.contexts,
        .assets = survivingAssets(source, removal, resolver),
        .riskFindings = riskFindings(source, resolver, supplements),
        .completeness = manifest.completeness,
        .failureReasons = manifest.failureReasons,
        .capturePolicy = manifest.capturePolicy};
    if (!required.empty()) {
        timeline.addGap(u"user-removed"_s,
                        u"The user removed required visual evidence while creating a derived bundle revision."_s,
                        removal.affectedEventIDs, required);
        request.failureReasons.push_back(u"user-removed required evidence: "_s + joined(required));
    }
    if (!lost.empty()) {
        timeline.addGap(u"source-not-materialized"_s,
                        u"Source metadata referenced asset bytes that were not available for safe reconstruction."_s,
                        timeline.eventsOfLostAssets(), lost);
        request.failureReasons.push_back(u"source assets could not be materialized: "_s + joined(lost));
    }

    inParallel(request.assets.size(), [&](std::size_t index) {
        BundleAssetSource& asset = request.assets[index];
        // Its hash is compared when the finished revision is inspected.
        const auto record = std::ranges::find(source.assetRecords, asset.id, &AssetRecord::id);
        asset.sourcePath = folder + u'/' + asset.relativePath;
        session.archive().extractEntry(asset.relativePath, asset.sourcePath, record->byteSize, check);
    });
    for (const StagedSupplement& supplement : supplements) {
        timeline.add(supplement);
        request.assets.push_back(supplement.asset);
    }
    request.events = timeline.take();
    if (draft.isToldAnew()) leaveOutExplanations(request);
    return request;
}
