#include "Core/Models/Library/VantleDeliveryContextResolver.h"

#include <gtest/gtest.h>

namespace {

using VantleDeliveryContextResolver::resolve;

SessionEvent event(const char* type, const char* contextRef, JSONValue::Object payload = {}) {
    return {
        .type = QString::fromUtf8(type), .contextRef = QString::fromUtf8(contextRef), .payload = std::move(payload)};
}

SessionEvent action(const char* kind, const char* contextRef) {
    return event("semantic.action", contextRef, {{QStringLiteral("kind"), QString::fromUtf8(kind)}});
}

SessionEvent stopped(const JSONValue& confirmed, const char* contextRef) {
    return event("session.stopped", contextRef, {{QStringLiteral("finalDestinationConfirmed"), confirmed}});
}

/// The locator's value is its id as well.
TargetLocator locator(const char* kind, const char* value) {
    return {.id = QString::fromUtf8(value), .kind = QString::fromUtf8(kind), .value = QString::fromUtf8(value)};
}

ContextSnapshot context(const char* id, qint64 offsetMs, std::vector<TargetLocator> locators) {
    return {.id = QString::fromUtf8(id), .offsetMs = offsetMs, .targetLocators = std::move(locators)};
}

const std::vector<ContextSnapshot> contexts{
    context("B", 20, {locator("workspace-path", "/b")}),
    context("A", 10, {locator("workspace-path", "/a"), locator("file-path", "/a/f"), locator("window-title", "w")}),
    context("C", 30, {locator("file-path", "/c"), locator("url", "https://c"), locator("app-bundle", "c")}),
    context("empty", 40, {}),
};

/// "workspace | file | hint values | contexts"
QString summary(const std::optional<VantleDeliveryContext>& found) {
    if (!found) return QStringLiteral("nothing");
    QStringList hints;
    for (const auto& [key, value] : found->targetLocatorHints) {
        if (key.endsWith(u".value")) hints << value;
    }
    const QStringList refs(found->observedContextRefs.begin(), found->observedContextRefs.end());
    return QStringList{found->workspacePath.value_or(QString()), found->targetFilePath.value_or(QString()),
                       hints.join(u' '), refs.join(u' ')}
        .join(QStringLiteral(" | "));
}

}  // namespace

TEST(VantleDeliveryContextResolver, FindsWhereTheWorkLanded) {
    struct Case {
        std::vector<SessionEvent> events;
        const char* expected;
    };
    for (const auto& [events, expected] : std::initializer_list<Case>{
             {{}, "nothing"},
             {{{.type = QStringLiteral("destination.final")}}, "nothing"},
             {{event("destination.selected", "A")}, "/a | /a/f |  | A"},
             {{event("destination.selected", "C")}, " | /c | https://c | C"},
             {{event("destination.selected", "empty")}, "nothing"},
             // Several workspaces are ambiguous: none is chosen and all become hints, in time order.
             {{event("destination.selected", "B"), event("destination.selected", "A")}, " |  | /a /a/f /b | A B"},
             // A file outside the workspace, or one of several, is only a hint.
             {{action("save-as", "B"), action("paste", "C")}, "/b |  | /c https://c | B C"},
             // Only the surest events count, even when their context is unknown.
             {{event("destination.selected", "A"), action("save", "B"), action("click", "C")}, "/b |  |  | B"},
             {{action("submit-or-send", "B"), stopped(true, "C")}, " | /c | https://c | C"},
             {{action("submit-or-send", "B"), stopped(1, "C"), stopped(false, "C")}, "/b |  |  | B"},
             {{event("destination.selected", "A"), event("task.destination", "gone")}, "nothing"},
         }) {
        EXPECT_EQ(summary(resolve(events, contexts)), QString::fromUtf8(expected));
        std::vector<BundleTimelineEntry> timeline;
        for (const SessionEvent& each : events) timeline.push_back({.event = each});
        EXPECT_EQ(resolve(timeline, contexts), resolve(events, contexts));
    }
}

TEST(VantleDeliveryContextResolver, TheFirstOfLocatorsWithOneIdCounts) {
    TargetLocator later = locator("workspace-path", "/later");
    later.id = QStringLiteral("/first");
    const std::vector<ContextSnapshot> twice{context("late", 2, {later}),
                                             context("early", 1, {locator("workspace-path", "/first")})};
    EXPECT_EQ(summary(resolve({event("destination.final", "late"), event("destination.final", "early")}, twice)),
              QStringLiteral("/first |  |  | early late"));
}
