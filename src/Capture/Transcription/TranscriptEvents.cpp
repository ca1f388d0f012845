#include "Capture/Transcription/TranscriptEvents.h"

#include "Capture/Audio/LoudspeakerEvents.h"
#include "Capture/EvidenceGap.h"
#include "Capture/Transcription/FileTranscriptionAssembler.h"
#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Saturating.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <set>

namespace {

const QString speechType = QStringLiteral("speech.segment");
const QString segmentKey = QStringLiteral("segmentID");
const QString fileStateTypes = QStringLiteral("transcription.file.");
const QString gapReason = QStringLiteral("file-transcription-failed");

constexpr qint64 markerDistanceMs = 3000;

qint64 duration(qint64 startMs, qint64 endMs) { return std::max<qint64>(saturatingSubtract(endMs, startMs), 0); }

std::vector<SessionEvent> focusEvents(std::vector<SessionEvent> events) {
    std::erase_if(events, [](const SessionEvent& event) {
        return event.type != SessionEvent::pointType && event.type != SessionEvent::regionType;
    });
    return events;
}

SessionEventRecorder::Observation speech(const TranscriptSegment& segment, const std::vector<SessionEvent>& markers) {
    const qint64 earliestMs = saturatingSubtract(segment.startMs, markerDistanceMs);
    const qint64 latestMs = saturatingAdd(segment.endMs, markerDistanceMs);
    JSONValue::Array linkedMarkers;
    for (const SessionEvent& marker : markers) {
        const bool isNear = marker.offsetMs <= latestMs && marker.endMs() >= earliestMs;
        if (isNear) linkedMarkers.emplace_back(uuidText(marker.id));
    }
    SessionEventRecorder::Observation observation{
        .type = speechType,
        .source = CaptureChannel::transcription,
        .occurredAtMs = segment.startMs,
        .durationMs = duration(segment.startMs, segment.endMs),
        .payload = {{segmentKey, uuidText(segment.id)},
                    {QStringLiteral("startMs"), segment.startMs},
                    {QStringLiteral("endMs"), segment.endMs},
                    {QStringLiteral("text"), segment.text},
                    {QStringLiteral("isFinal"), segment.isFinal},
                    {QStringLiteral("linkedFocusEventIDs"), std::move(linkedMarkers)}},
    };
    if (segment.mayBeFromLoudspeakers) {
        observation.payload.emplace(QStringLiteral("mayBeFromLoudspeakers"), *segment.mayBeFromLoudspeakers);
    }
    return observation;
}

/// What an earlier transcription of the file has added.
void removeFileTranscription(CaptureSessionResult& session) {
    std::set<QString> segmentIDs;
    for (const TranscriptSegment& segment : session.transcript) segmentIDs.insert(uuidText(segment.id));
    std::erase_if(session.events, [&](const SessionEvent& event) {
        if (event.type == SessionEvent::gapType) {
            return valueIn(event.payload, QStringLiteral("reason")) == JSONValue(gapReason);
        }
        const QString* const segmentID = valueIn(event.payload, segmentKey).string();
        if (event.type == speechType) return segmentID && segmentIDs.contains(*segmentID);
        return event.type.startsWith(fileStateTypes);
    });
    std::erase_if(session.failureReasons, TranscriptionFailures::isOne);
    session.transcript.clear();
}

}  // namespace

void recordTranscriptEvents(const std::vector<TranscriptSegment>& segments, SessionEventRecorder& recorder) {
    const std::vector<SessionEvent> markers = focusEvents(recorder.snapshot());
    for (const TranscriptSegment& segment : segments) recorder.record(speech(segment, markers));
}

CaptureSessionResult applyingFileTranscription(const FileTranscriptionOutcome& outcome, CaptureSessionResult session) {
    removeFileTranscription(session);
    const std::vector<SessionEvent> markers = focusEvents(session.events);
    const QString sessionID = uuidText(session.descriptor.id);
    qint64 seq = 0;
    for (const SessionEvent& event : session.events) seq = std::max(seq, event.seq);
    const auto append = [&](const QString& key, SessionEventRecorder::Observation observation) {
        observation.eventID = FileTranscriptionAssembler::stableID(key);
        seq = saturatingAdd(seq, 1);
        session.events.push_back(std::move(observation).event(seq, 0));
    };

    session.transcript = outcome.segments;
    LoudspeakerEvents::markSpeech(session.transcript, session.events);
    for (const TranscriptSegment& segment : session.transcript) {
        append(QStringLiteral("speech-event:") + uuidText(segment.id), speech(segment, markers));
    }
    for (const FileTranscriptionGap& gap : outcome.gaps) {
        addTranscriptionFailure(session, QStringLiteral("%1-%2: ").arg(gap.startMs).arg(gap.endMs) + gap.message);
        const EvidenceGap evidence{
            .channel = CaptureChannel::transcription,
            .reason = gapReason,
            .startMs = gap.startMs,
            .durationMs = duration(gap.startMs, gap.endMs),
            .detail = gap.message,
        };
        append(QStringLiteral("speech-gap:%1:%2").arg(sessionID).arg(gap.startMs), evidence.observation());
    }
    const auto state = outcome.gaps.empty() ? FileTranscriptionCheckpointStatus::completed
                                            : FileTranscriptionCheckpointStatus::partial;
    append(QStringLiteral("speech-state:") + sessionID,
           {
               .type = fileStateTypes + rawValue(state),
               .source = CaptureChannel::transcription,
               .occurredAtMs = session.descriptor.durationMilliseconds().value_or(0),
               .payload = {{QStringLiteral("failedChunks"), std::ssize(outcome.gaps)}},
           });

    session.completeness = completenessOf(session.failureReasons, session.events);
    return session;
}

void addTranscriptionFailure(CaptureSessionResult& session, const QString& failure) {
    const QString reason = TranscriptionFailures::reason(failure);
    if (std::ranges::find(session.failureReasons, reason) == session.failureReasons.end()) {
        session.failureReasons.push_back(reason);
    }
    session.completeness = SessionCompleteness::partial;
}
