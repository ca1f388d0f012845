#include "Bundle/Editing/SemanticBundleBaselineError.h"
#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Evidence = SemanticTaskCompiler::Input::Evidence;
using RecordingTaskOrganizer::jsonText;

Evidence evidenceOf(const ContextSnapshot& context) {
    const auto text = [](const std::optional<QString>& value) { return value.value_or(QString()); };
    return {u"context.json#context:"_s + context.id, u"recording-context"_s,
            jsonText({{u"timeMs"_s, context.offsetMs},
                      {u"application"_s, text(context.applicationName)},
                      {u"bundleID"_s, text(context.bundleIdentifier)},
                      {u"window"_s, text(context.windowTitle)},
                      {u"url"_s, text(context.url)},
                      {u"document"_s, text(context.documentPath)},
                      {u"workspace"_s, text(context.workspacePath)}})};
}

Evidence evidenceOf(const BundleTargetLocator& target) {
    return {u"context.json#target:"_s + target.id, u"recording-context"_s, jsonText(toJson(target).toObject())};
}

/// Without places on the screen and names of other records, which tell a model nothing.
JSONValue::Object reducedAttributes(const BundleSemanticAction& action, bool isVisibleState) {
    JSONValue::Object attributes = action.attributes;
    for (const QString& dropped :
         {u"point"_s, u"endPoint"_s, u"points"_s, u"deltaX"_s, u"deltaY"_s, u"sampleCount"_s, u"inputEventRef"_s,
          u"clipboardEventRef"_s, u"changeCount"_s, u"changeCountDelta"_s, u"displayID"_s, u"originProcessIdentifier"_s,
          u"originalImage"_s, u"annotatedImage"_s, u"cropImage"_s}) {
        attributes.erase(dropped);
    }
    if (!isVisibleState) {
        attributes.erase(u"screenCapturedAtMs"_s);
        return attributes;
    }
    const JSONValue items = valueIn(attributes, u"textItems"_s);
    attributes.erase(u"textItems"_s);
    std::optional<double> lowest;
    for (const JSONValue& item : items.array() ? *items.array() : JSONValue::Array()) {
        const JSONValue* confidence = item.member(u"confidence"_s);
        if (!confidence || !confidence->number()) continue;
        lowest = std::min(lowest.value_or(*confidence->number()), *confidence->number());
    }
    if (lowest) attributes[u"minimumOCRConfidence"_s] = *lowest;
    return attributes;
}

Evidence evidenceOf(const BundleSemanticAction& action) {
    const bool isVisibleState = action.kind == u"visible-state-observation";
    return {u"context.json#action:"_s + action.id,
            isVisibleState ? u"recording-visible-state"_s : u"recording-action"_s,
            jsonText({{u"timeMs"_s, action.occurredAtMs},
                      {u"kind"_s, action.kind},
                      {u"contextRef"_s, action.contextRef.value_or(QString())},
                      {u"targetRefs"_s, toJson(action.targetLocatorRefs)},
                      {u"attributes"_s, JSONValue(reducedAttributes(action, isVisibleState)).toQJson()}})};
}

}  // namespace

BundleTaskDocument SemanticBundleBaselineWriter::taskForCompilation(const VantleBundleInspection& source,
                                                                    bool completeRecording) {
    const std::vector<TranscriptSegment> narration = finalNarration(source.transcript);
    std::set<QUuid> ids;
    for (const TranscriptSegment& segment : narration) ids.insert(segment.id);
    if (!source.taskDocument || source.integrityStatus != VantleBundleIntegrityStatus::verified ||
        source.taskDocument->format.version != 4 || ids.size() != narration.size()) {
        throw SemanticBundleBaselineError(SemanticBundleBaselineError::Kind::unreadableTask);
    }
    BundleTaskDocument task = *source.taskDocument;
    if (!completeRecording) {
        task.intentEvidence = TaskAssembler::selectIntentEvidence(source.transcript);
        return task;
    }
    task.intentEvidence.clear();
    for (const TranscriptSegment& segment : narration) {
        task.intentEvidence.push_back({.segmentID = segment.id,
                                       .startMs = segment.startMs,
                                       .endMs = segment.endMs,
                                       .text = segment.text,
                                       .localeIdentifier = segment.localeIdentifier,
                                       .provenance = u"transcript.jsonl#segment:"_s + uuidText(segment.id),
                                       .selectionReasons = {u"complete-recording"_s}});
    }
    auto& evidence = task.recordingContextEvidence.emplace();
    const auto add = [&](const auto& records) {
        for (const auto& record : records) evidence.push_back(evidenceOf(record));
    };
    if (const auto& context = source.contextDocument) {
        add(context->observedContexts);
        add(context->targetLocators);
        add(context->semanticActions);
    }
    return task;
}
