#include "Bundle/Build/BundleReferenceChecks.h"

#include "Bundle/Build/AssetDerivationGraph.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Ids = std::set<QString, Text::Less>;
using Reasons = std::vector<QString>;

QString text(const QString& id) { return id; }
QString text(const QUuid& id) { return uuidText(id); }

template <typename Record>
Ids idsOf(const std::vector<Record>& records) {
    Ids ids;
    for (const Record& record : records) ids.insert(text(record.id));
    return ids;
}

template <typename Record>
void refuseRepeatedIDs(const std::vector<Record>& records, const QString& kind) {
    Ids seen;
    for (const Record& record : records) {
        const QString id = text(record.id);
        if (!seen.insert(id).second) throw VantleBundleError::invalidBundle(u"Duplicate %1 id: "_s.arg(kind) + id);
    }
}

Ids unknown(const std::vector<QString>& references, const Ids& known) {
    Ids found;
    std::ranges::copy_if(references, std::inserter(found, found.end()),
                         [&](const QString& reference) { return !known.contains(reference); });
    return found;
}

template <typename Id>
Ids unknown(const std::optional<Id>& reference, const Ids& known) {
    return reference ? unknown(std::vector{text(*reference)}, known) : Ids();
}

void add(Reasons& reasons, const QString& complaint, const Ids& ids) {
    for (const QString& id : ids) reasons.push_back(complaint + id);
}

}  // namespace

void BundleReferenceChecks::validateUniqueRecordIDs(const VantleBundleBuildRequest& request) {
    refuseRepeatedIDs(request.events, u"event"_s);
    refuseRepeatedIDs(request.transcript, u"transcript segment"_s);
    refuseRepeatedIDs(request.contexts, u"context"_s);
    refuseRepeatedIDs(request.assets, u"asset"_s);
}

std::vector<QString> BundleReferenceChecks::failureReasons(const VantleBundleBuildRequest& request,
                                                           const std::vector<RiskFinding>& riskFindings) {
    const Ids events = idsOf(request.events);
    const Ids assets = idsOf(request.assets);
    const Ids risks = idsOf(riskFindings);
    Reasons reasons;

    Ids missingInTimeline;
    for (const SessionEvent& event : request.events) missingInTimeline.merge(unknown(event.assetRefs, assets));
    add(reasons, u"Timeline references unknown asset id: "_s, missingInTimeline);

    for (const BundleAssetSource& asset : request.assets) {
        const QString subject = u"Asset "_s + asset.id;
        add(reasons, subject + u" references unknown source event: "_s, unknown(asset.sourceEventID, events));
        add(reasons, subject + u" derives from unknown asset id: "_s, unknown(asset.derivedFrom, assets));
        add(reasons, subject + u" references unknown risk finding id: "_s, unknown(asset.riskFindingRefs, risks));
    }
    std::ranges::move(validateAssetDerivationGraph(request.assets), std::back_inserter(reasons));

    for (const SessionEvent& event : request.events) {
        add(reasons, u"Event %1 references unknown risk finding id: "_s.arg(uuidText(event.id)),
            unknown(event.riskFindingRefs, risks));
    }
    for (const RiskFinding& finding : riskFindings) {
        const QString subject = u"Risk finding "_s + finding.id;
        add(reasons, subject + u" references unknown event id: "_s, unknown(finding.eventID, events));
        add(reasons, subject + u" references unknown asset id: "_s, unknown(finding.assetID, assets));
    }
    return reasons;
}
