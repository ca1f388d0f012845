#include "Bundle/TaskAssembly/IdleActions.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Bundle/TaskAssembly/StepActions.h"
#include "Core/Models/Session/SemanticAction.h"

#include <algorithm>
#include <ranges>

using namespace Qt::StringLiterals;

namespace {

using Action = BundleSemanticAction;

/// How long after the keys for it a copy may be noticed on the clipboard.
constexpr qint64 longestCopyMs = 10'000;

bool is(const Action& action, const QString& attribute) {
    return valueIn(action.attributes, attribute) == JSONValue(true);
}

bool isOnClipboard(const Action& action) { return valueIn(action.attributes, SemanticAction::clipboardEvent).string(); }

/// Keys for copying while nothing was selected. That is sure when the clipboard changed only once until somebody had
/// copied again, or so late that this came of something else, such as a menu.
std::vector<const Action*> vainCopies(const std::vector<Action>& actions) {
    std::vector<const Action*> vain, sinceChange;
    qint64 changeCount = 0;
    bool isOnlyChange = false;
    for (const Action& action : actions) {
        if (const auto count = valueIn(action.attributes, u"changeCount"_s).wholeNumber()) {
            isOnlyChange = *count == std::exchange(changeCount, *count) + 1;
        }
        if (!isOnClipboard(action)) {
            if (SemanticAction::isCopying(action.kind)) sinceChange.push_back(&action);
            continue;
        }
        std::erase(sinceChange, IdleActions::keysFor(action, actions));
        if (isOnlyChange) vain.insert(vain.end(), sinceChange.begin(), sinceChange.end());
        sinceChange.clear();
    }
    return vain;
}

/// Whether a click was on the button that another program has for this window. Double clicks open files, which may be
/// called like their windows.
bool isOnButtonOf(const std::optional<QString>& windowRef, const Action& click,
                  const std::vector<ContextSnapshot>& contexts) {
    const auto window = std::ranges::find(contexts, windowRef, &ContextSnapshot::id);
    const auto clicked = std::ranges::find(contexts, click.contextRef, &ContextSnapshot::id);
    const auto name = SemanticActions::elementOf(click.attributes).name;
    if (SemanticActions::isRepeatedClick(click)) return false;
    return window != contexts.end() && clicked != contexts.end() && name && name == window->windowTitle &&
           clicked->applicationName != window->applicationName;
}

/// True for a click on a part that only holds others, and does nothing itself as far as its program tells.
bool isInVoid(const Action& action) {
    const auto [role, name] = SemanticActions::elementOf(action.attributes);
    const QString* const part = valueIn(action.attributes, SemanticAction::elementRole).string();
    return !role && !name && part && *part != u"window" && !SemanticAction::isDragging(action.kind) &&
           valueIn(action.attributes, SemanticAction::inputEvent).string() && !is(action, SemanticAction::isControl);
}

/// Whether the next action used what was clicked, although that has no name: it is copied, deleted, formatted, written
/// over or used by another shortcut, opened by a second click, or taken with a button that closes its window.
bool isUsedBy(const Action& next) {
    static const QStringList uses{SemanticAction::keyboardInput, SemanticAction::pressDelete,
                                  SemanticAction::pressShortcut, u"fill-down"_s};
    const bool isOpened = SemanticActions::isRepeatedClick(next) && is(next, SemanticAction::changesView);
    const bool isTaken = is(next, SemanticAction::closesWindow) && !StepActions::isToldAsClosing(next);
    return isOpened || isTaken || uses.contains(next.kind) || SemanticAction::changesLook(next.kind) ||
           SemanticAction::isCopying(next.kind);
}

/// Whether Escape has only closed the menu that the click before it had opened. Of a click into a field, the keyboard
/// stays there, whatever list has come with it.
bool closesMenuOf(const Action& click, const Action& escape) {
    static const QStringList buttons{u"push button"_s, u"toggle button"_s, u"push button menu"_s};
    const QString role = SemanticActions::elementOf(click.attributes).role.value_or(QString());
    const bool hasOpened = role == u"menu" || (buttons.contains(role) && is(escape, SemanticAction::closesMenu));
    return escape.kind == SemanticAction::dismiss && click.contextRef == escape.contextRef && hasOpened;
}

/// Whether this is what the user had in front before, only that the window was moved.
bool isMoved(ContextSnapshot now, const ContextSnapshot& before) {
    if (!now.windowFrame || !before.windowFrame) return false;
    const bool hasSameSize =
        now.windowFrame->width == before.windowFrame->width && now.windowFrame->height == before.windowFrame->height;
    now.id = before.id;
    now.offsetMs = before.offsetMs;
    now.windowFrame = before.windowFrame;
    return hasSameSize && now == before;
}

/// Whether the click did something all the same: another page or window came up, or the next action used it. There is
/// none after the last click.
bool hadEffect(const Action& click, const Action* next, const std::vector<ContextSnapshot>& contexts) {
    if (is(click, SemanticAction::changesView) || StepActions::isToldAsClosing(click)) return true;
    if (next && next->contextRef == click.contextRef && isUsedBy(*next)) return true;
    const auto clicked = std::ranges::find(contexts, click.contextRef, &ContextSnapshot::id);
    return std::ranges::any_of(contexts, [&](const ContextSnapshot& context) {
        return context.id != click.contextRef && context.offsetMs > click.occurredAtMs &&
               (!next || context.offsetMs < next->occurredAtMs) &&
               (clicked == contexts.end() || !isMoved(context, *clicked));
    });
}

}  // namespace

std::vector<Action> IdleActions::leaveOut(const std::vector<Action>& actions,
                                          const std::vector<ContextSnapshot>& contexts) {
    const std::set<QUuid> explained = SemanticActions::explainedEvents(actions);
    std::vector<JSONValue> draggingPresses;
    for (const Action& action : actions) {
        if (!SemanticAction::isDragging(action.kind)) continue;
        draggingPresses.push_back(valueIn(action.attributes, SemanticAction::inputEvent));
    }
    const std::vector<const Action*> vain = vainCopies(actions);
    std::set<const Action*> idle(vain.begin(), vain.end());
    const Action* before = nullptr;  // if that was a click
    const Action* lastClick = nullptr;
    for (const Action& action : actions) {
        if (explained.contains(action.sourceEventID)) continue;
        const JSONValue press = valueIn(action.attributes, SemanticAction::inputEvent);
        const bool isClick = press.string() && !SemanticAction::isDragging(action.kind);
        if (isClick && std::ranges::count(draggingPresses, press) > 0) idle.insert(&action);
        if (action.kind == SemanticAction::moveWindow) idle.insert(&action);
        const StepAction::Element element = SemanticActions::elementOf(action.attributes);
        if (isClick && !action.contextRef && !element.role && !element.name) idle.insert(&action);
        if (before && closesMenuOf(*before, action)) idle.insert({before, &action});
        before = isClick ? &action : nullptr;
        if (action.kind == VisibleStates::actionKind) continue;
        if (lastClick && isOnButtonOf(action.contextRef, *lastClick, contexts)) idle.insert(lastClick);
        lastClick = isClick ? &action : nullptr;
    }
    std::vector<Action> idleActions;
    for (const Action* action : idle) idleActions.push_back(*action);
    const std::set<QUuid> presses = SemanticActions::explainedEvents(idleActions);

    std::vector<Action> kept;
    for (const Action& action : actions) {
        if (!idle.contains(&action) && !presses.contains(action.sourceEventID)) kept.push_back(action);
    }
    return kept;
}

std::set<const Action*> IdleActions::vainClicks(const std::vector<Action>& actions,
                                                const std::vector<ContextSnapshot>& contexts) {
    const std::set<QUuid> explained = SemanticActions::explainedEvents(actions);
    std::set<const Action*> vain;
    for (const Action& click : actions) {
        if (!isInVoid(click)) continue;
        const auto next = std::ranges::find_if(actions, [&](const Action& action) {
            return action.occurredAtMs > click.occurredAtMs && action.kind != VisibleStates::actionKind &&
                   !explained.contains(action.sourceEventID);
        });
        if (!hadEffect(click, next == actions.end() ? nullptr : &*next, contexts)) vain.insert(&click);
    }
    return vain;
}

const Action* IdleActions::keysFor(const Action& change, const std::vector<Action>& actions) {
    if (!isOnClipboard(change)) return nullptr;
    const std::ranges::subrange before(actions.data(), &change);
    const auto last = std::ranges::find_if(before | std::views::reverse,
                                           [](const Action& action) { return SemanticAction::isCopying(action.kind); });
    if (last == std::ranges::rend(before) || isOnClipboard(*last)) return nullptr;
    return change.occurredAtMs - last->occurredAtMs <= longestCopyMs ? &*last : nullptr;
}
