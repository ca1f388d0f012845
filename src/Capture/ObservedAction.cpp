#include "Capture/ObservedAction.h"

#include "Core/Models/Session/SemanticAction.h"
#include "Core/Uuid.h"

#include <algorithm>

void ObservedAction::record(SessionEventRecorder& recorder) const {
    SemanticAction action{.id = uuidText(QUuid::createUuid()),
                          .kind = kind,
                          .status = QStringLiteral("observed"),
                          .trigger = trigger,
                          .evidenceAssetRefs = pictures,
                          .attributes = attributes};
    if (context)
        std::ranges::transform(context->targetLocators, std::back_inserter(action.targetLocatorRefs),
                               &TargetLocator::id);
    recorder.record({.type = SemanticAction::eventType,
                     .source = channel,
                     .occurredAtMs = occurredAtMs,
                     .contextRef = context ? std::optional(context->id) : std::nullopt,
                     .assetRefs = pictures,
                     .payload = action.payload()});
}
