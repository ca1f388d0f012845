#include "Bundle/TaskAssembly/LastLooks.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Core/Models/Session/FormerPictures.h"
#include "Core/Models/Session/LeftWindow.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Text/Canonical.h"

#include <QRegularExpression>

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Step = BundleTaskDocument::WorkflowStep;

/// When the user came to a window that looked different in the end. Nothing when it looked the same.
std::optional<qint64> arrivalBeforeChange(const LeftWindow& window, const std::vector<QString>& lastPictures,
                                          const std::vector<SessionEvent>& events) {
    std::optional<qint64> arrivalMs;
    for (const SessionEvent& event : events) {
        if (event.type != SessionEvent::contextType || !window.has(event.contextRef)) continue;
        if (FormerPictures::of(event) == lastPictures) return std::nullopt;
        arrivalMs = std::min(arrivalMs.value_or(event.offsetMs), event.offsetMs);
    }
    return arrivalMs;
}

/// Only a picture tells what was read in an opened document, or where in a text something was pasted.
std::vector<const BundleSemanticAction*> actionsToSee(const std::vector<BundleSemanticAction>& actions) {
    const std::set<QUuid> explained = SemanticActions::explainedEvents(actions);
    std::vector<const BundleSemanticAction*> toSee;
    bool isPlaceNamed = false;
    for (const BundleSemanticAction& action : actions) {
        if (explained.contains(action.sourceEventID)) continue;
        const bool isPastedIntoText = SemanticAction::isOfKind(action.kind, u"paste") && !isPlaceNamed;
        if (action.kind == SemanticAction::opened || isPastedIntoText) toSee.push_back(&action);
        const bool isClick = valueIn(action.attributes, SemanticAction::inputEvent).string();
        isPlaceNamed = isClick && SemanticActions::elementOf(action.attributes).name;
    }
    return toSee;
}

/// What tells it from others in the same window. Many programs only tell a title, in which signs of unsaved changes
/// and, at the start, the number of unread messages come and go. Behind a name, a number counts new documents.
std::optional<QString> documentOf(const ContextSnapshot& context) {
    if (context.documentPath || !context.windowTitle) return context.documentPath;
    static const QRegularExpression marks(u"^\\(\\d+\\)|[*\u2022\u25CF\u25CB]"_s);
    return QString(*context.windowTitle).remove(marks).simplified();
}

/// Whether a document surely shows the same afterwards.
bool onlyReads(const BundleSemanticAction& action) {
    return action.kind == SemanticAction::opened || action.kind == SemanticAction::navigation ||
           action.kind == SemanticAction::copy || action.kind == SemanticAction::selectText ||
           action.kind == SemanticAction::selectCells || action.kind == SemanticAction::selectFiles ||
           action.kind == SemanticAction::moveWindow;
}

}  // namespace

void LastLooks::add(std::vector<Step>& steps, const std::vector<SessionEvent>& events) {
    const auto lastStep = [&](qint64 untilMs, auto isWanted) {
        return std::ranges::find_if(steps.rbegin(), steps.rend(),
                                    [&](const Step& step) { return step.startMs <= untilMs && isWanted(step); });
    };
    for (const SessionEvent& event : events) {
        const auto left = LeftWindow::of(event);
        if (!left || steps.empty()) continue;
        const std::vector<QString> lastPictures = FormerPictures::of(event);
        auto step = lastStep(event.offsetMs, [&](const auto& one) { return left->has(one.contextRef); });
        if (step == steps.rend()) {
            const auto arrivalMs = arrivalBeforeChange(*left, lastPictures, events);
            if (!arrivalMs) continue;
            step = lastStep(*arrivalMs, [](const auto&) { return true; });
            if (step == steps.rend()) --step;
        }
        std::vector<QString>& pictures = step->evidenceAssetRefs;
        pictures.insert(pictures.end(), lastPictures.begin(), lastPictures.end());
        pictures = Text::withoutRepeats(pictures);
    }
}

void LastLooks::name(std::vector<Step>& steps, const VantleBundleBuildRequest& recording,
                     const std::vector<BundleSemanticAction>& actions) {
    const auto documentIn = [&](const std::optional<QString>& contextRef) {
        const auto context = std::ranges::find(recording.contexts, contextRef, &ContextSnapshot::id);
        return context == recording.contexts.end() ? std::nullopt : documentOf(*context);
    };
    for (const BundleSemanticAction* action : actionsToSee(actions)) {
        const auto step = std::ranges::find_if(
            steps, [&](const Step& one) { return std::ranges::count(one.sourceActionRefs, action->id) > 0; });
        if (step == steps.end() || !step->tellingPictureRefs) continue;
        const auto lastLook = std::ranges::find_if(recording.events, [&](const SessionEvent& event) {
            const auto left = event.offsetMs < action->occurredAtMs ? std::nullopt : LeftWindow::of(event);
            return left && left->has(action->contextRef) &&
                   documentIn(event.contextRef) == documentIn(action->contextRef);
        });
        std::vector<QString>& pictures = *step->tellingPictureRefs;
        const auto add = [&](const std::vector<QString>& look) {
            pictures.insert(pictures.end(), look.begin(), look.end());
        };
        const bool wasLeft = lastLook != recording.events.end();
        const bool isChanged = wasLeft && std::ranges::any_of(actions, [&](const BundleSemanticAction& later) {
                                   return later.occurredAtMs > action->occurredAtMs &&
                                          later.occurredAtMs <= lastLook->offsetMs && !onlyReads(later) &&
                                          LeftWindow::of(*lastLook)->has(later.contextRef);
                               });
        if (!wasLeft || (isChanged && action->kind == SemanticAction::opened)) add(action->evidenceAssetRefs);
        if (wasLeft) add(FormerPictures::of(*lastLook));
        pictures = Text::withoutRepeats(pictures);
    }
}
