#include "Core/Models/Library/VantleDeliveryContextResolver.h"

#include "Core/Models/Session/SemanticAction.h"

#include <algorithm>
#include <set>

namespace {

/// How surely an event marks the destination; 0 when it says nothing about it.
int destinationPriority(const SessionEvent& event) {
    if (event.type == u"destination.final" || event.type == u"task.destination") return 300;
    if (event.type == u"destination.selected") return 200;
    if (event.type == SessionEvent::stopType) {
        return valueIn(event.payload, QStringLiteral("finalDestinationConfirmed")) == JSONValue(true) ? 300 : 0;
    }
    const auto action = SemanticAction::of(event);
    const auto isOfKind = [&](QStringView kind) { return SemanticAction::isOfKind(action->kind, kind); };
    return action && (isOfKind(u"paste") || isOfKind(u"save") || isOfKind(u"submit-or-send")) ? 250 : 0;
}

/// The contexts of the surest events; less sure ones don't count beside them.
std::set<QString> destinationContextRefs(const std::vector<SessionEvent>& events) {
    std::set<QString> refs;
    int highest = 1;
    for (const SessionEvent& event : events) {
        const int priority = destinationPriority(event);
        if (!event.contextRef || priority < highest) continue;
        if (priority > highest) refs.clear();
        highest = priority;
        refs.insert(*event.contextRef);
    }
    return refs;
}

std::vector<ContextSnapshot> destinationContexts(const std::vector<SessionEvent>& events,
                                                 const std::vector<ContextSnapshot>& contexts) {
    const std::set<QString> refs = destinationContextRefs(events);
    std::vector<ContextSnapshot> found;
    std::ranges::copy_if(contexts, std::back_inserter(found),
                         [&](const ContextSnapshot& context) { return refs.contains(context.id); });
    std::ranges::stable_sort(found, {}, &ContextSnapshot::offsetMs);
    return found;
}

/// Of locators with the same id, the first one counts.
std::vector<TargetLocator> distinctLocators(const std::vector<ContextSnapshot>& contexts) {
    std::vector<TargetLocator> locators;
    std::set<QString> seen;
    for (const ContextSnapshot& context : contexts) {
        std::ranges::copy_if(context.targetLocators, std::back_inserter(locators),
                             [&](const TargetLocator& locator) { return seen.insert(locator.id).second; });
    }
    return locators;
}

std::set<QString> valuesOfKind(const std::vector<TargetLocator>& locators, QStringView kind) {
    std::set<QString> values;
    for (const TargetLocator& locator : locators) {
        if (locator.kind == kind) values.insert(locator.value);
    }
    return values;
}

}  // namespace

std::optional<VantleDeliveryContext> VantleDeliveryContextResolver::resolve(
    const std::vector<SessionEvent>& events, const std::vector<ContextSnapshot>& contexts) {
    const std::vector<ContextSnapshot> observed = destinationContexts(events, contexts);
    const std::vector<TargetLocator> locators = distinctLocators(observed);
    if (locators.empty()) return std::nullopt;

    VantleDeliveryContext result;
    const std::set<QString> workspaces = valuesOfKind(locators, u"workspace-path");
    const std::set<QString> files = valuesOfKind(locators, u"file-path");
    if (workspaces.size() == 1) result.workspacePath = *workspaces.begin();
    if (files.size() == 1) {
        const QString& file = *files.begin();
        const bool inWorkspace = result.workspacePath && file.startsWith(*result.workspacePath + u'/');
        if (workspaces.empty() || inWorkspace) result.targetFilePath = file;
    }

    int number = 0;
    for (const TargetLocator& locator : locators) {
        const bool chosen = (locator.kind == u"workspace-path" && locator.value == result.workspacePath) ||
                            (locator.kind == u"file-path" && locator.value == result.targetFilePath);
        if (chosen || locator.kind == u"app-bundle" || locator.kind == u"window-title") continue;
        const QString key = QStringLiteral("locator.%1.").arg(++number);
        result.targetLocatorHints.emplace(key + QStringLiteral("id"), locator.id);
        result.targetLocatorHints.emplace(key + QStringLiteral("kind"), locator.kind);
        result.targetLocatorHints.emplace(key + QStringLiteral("value"), locator.value);
    }
    for (const ContextSnapshot& context : observed) result.observedContextRefs.push_back(context.id);
    return result;
}

std::optional<VantleDeliveryContext> VantleDeliveryContextResolver::resolve(
    const std::vector<BundleTimelineEntry>& timeline, const std::vector<ContextSnapshot>& contexts) {
    std::vector<SessionEvent> events;
    events.reserve(timeline.size());
    for (const BundleTimelineEntry& entry : timeline) events.push_back(entry.event);
    return resolve(events, contexts);
}
