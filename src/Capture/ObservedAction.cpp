#include "Capture/ObservedAction.h"

#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

SemanticAction ObservedAction::typing(std::vector<QString> pictures, const ClickedElement& field) {
    return {.kind = field.isButton() ? SemanticAction::activate : SemanticAction::keyboardInput,
            .status = QStringLiteral("observed"),
            .trigger = QStringLiteral("picture"),
            .evidenceAssetRefs = std::move(pictures),
            .attributes = field.attributes()};
}

SessionEvent ObservedAction::record(SessionEventRecorder& recorder) const {
    SemanticAction named = action;
    if (named.id.isEmpty()) named.id = uuidText(QUuid::createUuid());
    named.targetLocatorRefs = targetLocatorRefs(context);
    std::vector<QString> assets = action.outputAssetRefs;
    assets.insert(assets.end(), action.evidenceAssetRefs.begin(), action.evidenceAssetRefs.end());
    return recorder.record({.type = SemanticAction::eventType,
                            .source = channel,
                            .occurredAtMs = occurredAtMs,
                            .contextRef = contextRef(context),
                            .assetRefs = std::move(assets),
                            .payload = named.payload()});
}
