#include "Bundle/VisualEvidence/VisualEvidenceAnchors.h"

#include "Bundle/VisualEvidence/NearestContext.h"
#include "Bundle/VisualEvidence/VisualEvidenceEvents.h"
#include "Core/Saturating.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace VisualEvidenceEvents;
using Anchor = VisualEvidenceAnchor;
using Reason = AgentVisualEvidenceReason;

namespace {

Anchor during(const SessionEvent& event, Reason reason) {
    return {.identifier = u"event:%1:%2"_s.arg(uuidText(event.id), rawValue(reason)),
            .reason = reason,
            .offsetMs = event.offsetMs,
            .contextRef = event.contextRef,
            .directAssetIDs = event.assetRefs,
            .eventID = event.id};
}

Anchor after(const SessionEvent& event, Reason reason) {
    Anchor anchor = during(event, reason);
    anchor.preferAfter = true;
    return anchor;
}

/// The pictures that the event names were taken too early to show this.
Anchor onceSettled(const SessionEvent& event, Reason reason, qint64 settledAtMs) {
    Anchor anchor = after(event, reason);
    anchor.offsetMs = settledAtMs;
    anchor.directAssetIDs.clear();
    return anchor;
}

Anchor finalText(const SessionEvent& event) {
    Anchor anchor = after(event, Reason::textInputFinal);
    anchor.offsetMs = event.endMs();
    return anchor;
}

Anchor action(const SessionEvent& event, const std::vector<ContextSnapshot>& contexts) {
    const auto context = std::ranges::find(contexts, event.contextRef, &ContextSnapshot::id);
    Anchor anchor = during(event, Reason::action);
    anchor.displayID = actionDisplayID(event, context == contexts.end() ? nullptr : &*context);
    return anchor;
}

Anchor newContext(const ContextSnapshot& context) {
    return {.identifier = u"context:"_s + context.id,
            .reason = Reason::contextBoundary,
            .offsetMs = context.offsetMs,
            .contextRef = context.id,
            .preferAfter = true};
}

Anchor spoken(const TranscriptSegment& segment, const std::vector<ContextSnapshot>& contexts) {
    return {.identifier = u"transcript:"_s + uuidText(segment.id),
            .reason = Reason::finalTranscript,
            .offsetMs = segment.endMs,
            .contextRef = nearestContextRef(segment.endMs, contexts),
            .transcriptSegmentID = segment.id};
}

}  // namespace

std::vector<Anchor> visualEvidenceAnchors(const std::vector<SessionEvent>& events,
                                          const std::vector<ContextSnapshot>& contexts,
                                          const std::vector<TranscriptSegment>& narration, qint64 settleDelayMs) {
    std::vector<Anchor> anchors;
    std::vector<SessionEvent> submits;
    for (const SessionEvent& event : events) {
        if (isSessionStart(event)) anchors.push_back(during(event, Reason::sessionStart));
        if (isSessionStop(event)) anchors.push_back(during(event, Reason::sessionStop));
        if (isFocus(event)) anchors.push_back(during(event, Reason::focus));
        if (isContextBoundaryEvent(event)) anchors.push_back(during(event, Reason::contextBoundary));
        if (isErrorOrBlocker(event)) {
            anchors.push_back(after(event, Reason::errorOrBlocker));
        } else if (isAppearance(event)) {
            anchors.push_back(onceSettled(event, Reason::result, saturatingAdd(event.offsetMs, settleDelayMs)));
        } else if (isResult(event)) {
            anchors.push_back(after(event, Reason::result));
        }
        if (isSubmit(event)) {
            submits.push_back(event);
            anchors.push_back(onceSettled(event, Reason::postSubmitState, saturatingAdd(event.endMs(), settleDelayMs)));
        }
        if (isAction(event)) anchors.push_back(action(event, contexts));
    }
    for (const SessionEvent& event : finalTextInputEvents(events, submits)) anchors.push_back(finalText(event));
    for (const ContextSnapshot& context : contexts) anchors.push_back(newContext(context));
    for (const TranscriptSegment& segment : narration) anchors.push_back(spoken(segment, contexts));
    return anchors;
}
