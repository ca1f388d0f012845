#include "Bundle/VisualEvidence/VisualEvidenceEvents.h"

#include "Core/Models/Session/LeftWindow.h"
#include "Core/Models/Session/SemanticAction.h"

#include <algorithm>
#include <limits>
#include <ranges>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Words = std::initializer_list<QStringView>;

bool containsOneOf(const QString& text, Words words) {
    return std::ranges::any_of(words, [&](QStringView word) { return text.contains(word); });
}

bool isOneOf(const QString& text, Words words) { return std::ranges::count(words, QStringView(text)) > 0; }

/// The text in the payload under this key in small letters; empty when there is none.
QString payloadText(const SessionEvent& event, const QString& key) {
    const QString* text = valueIn(event.payload, key).string();
    return text ? text->toLower() : QString();
}

/// What the recording tells about itself is neither a result nor a submit of the user's work.
bool isAboutTheRecording(const QString& type) { return type.startsWith(u"capture.") || type.startsWith(u"session."); }

bool isTextInput(const SessionEvent& event) {
    const QString type = event.type.toLower();
    // What was typed, also before Return, only the pictures tell.
    const bool isPictured =
        type == SemanticAction::eventType && !event.assetRefs.empty() &&
        isOneOf(payloadText(event, u"kind"_s), {SemanticAction::pressReturn, SemanticAction::keyboardInput});
    return isPictured || type == u"keyboard.text-burst" || containsOneOf(type, {u"text-input", u"text_input"});
}

bool mayShareContext(const SessionEvent& a, const SessionEvent& b) {
    return !a.contextRef || !b.contextRef || a.contextRef == b.contextRef;
}

std::optional<quint32> pointerDisplayID(const JSONValue::Object& values) {
    for (const QString& key : {u"point"_s, u"endPoint"_s}) {
        const JSONValue* display = valueIn(values, key).member(u"displayID"_s);
        const qint64 number = display ? display->wholeNumber().value_or(0) : 0;
        if (number > 0 && number <= std::numeric_limits<quint32>::max()) return static_cast<quint32>(number);
    }
    return std::nullopt;
}

}  // namespace

bool VisualEvidenceEvents::isSessionStart(const SessionEvent& event) {
    return isOneOf(event.type.toLower(), {u"session.started", u"session.start"});
}

bool VisualEvidenceEvents::isSessionStop(const SessionEvent& event) {
    return isOneOf(event.type.toLower(), {SessionEvent::stopType, u"session.stop"});
}

bool VisualEvidenceEvents::isFocus(const SessionEvent& event) {
    return event.source == CaptureChannel::focus || event.type.toLower().startsWith(u"focus.");
}

bool VisualEvidenceEvents::isContextBoundaryEvent(const SessionEvent& event) {
    return event.source == CaptureChannel::window || event.source == CaptureChannel::url ||
           isOneOf(event.type.toLower(), {SessionEvent::contextType, u"url.changed", u"window.changed",
                                          LeftWindow::eventType, u"application.changed", u"application.activated"});
}

bool VisualEvidenceEvents::isErrorOrBlocker(const SessionEvent& event) {
    return containsOneOf(event.type.toLower(),
                         {u"error", u"failure", u"failed", u"blocker", u"blocked", u"denied", u"gap"}) ||
           payloadText(event, u"eventClass"_s) == u"error_or_blocker" ||
           isOneOf(payloadText(event, u"status"_s), {u"failed", u"blocked", u"denied", u"error"});
}

bool VisualEvidenceEvents::isAppearance(const SessionEvent& event) {
    return payloadText(event, u"eventClass"_s) == u"result_appeared";
}

bool VisualEvidenceEvents::isResult(const SessionEvent& event) {
    if (isAppearance(event)) return true;
    const QString type = event.type.toLower();
    if (isAboutTheRecording(type)) return false;
    if (type == SemanticAction::eventType) {
        return isOneOf(payloadText(event, u"status"_s), {u"succeeded", u"success", u"completed", u"verified"});
    }
    return type.startsWith(u"semantic.result.") || type.endsWith(u".result") || type.endsWith(u".result-appeared");
}

bool VisualEvidenceEvents::isSubmit(const SessionEvent& event) {
    const QString type = event.type.toLower();
    if (isAboutTheRecording(type)) return false;
    if (type == u"input.key" && isOneOf(payloadText(event, u"key"_s), {u"enter", u"return"})) return true;
    return std::ranges::any_of(
        std::initializer_list{type, payloadText(event, u"kind"_s), payloadText(event, u"trigger"_s)},
        [](const QString& text) { return containsOneOf(text, {u"submit", u"send", u"publish", u"confirm", u"save"}); });
}

bool VisualEvidenceEvents::isAction(const SessionEvent& event) {
    const QString type = event.type.toLower();
    return isOneOf(type, {SemanticAction::eventType, u"keyboard.text-burst"}) || type.startsWith(u"input.") ||
           type.startsWith(u"clipboard.");
}

std::vector<SessionEvent> VisualEvidenceEvents::finalTextInputEvents(const std::vector<SessionEvent>& events,
                                                                     const std::vector<SessionEvent>& submitEvents) {
    const auto submitsBefore = [&](const SessionEvent& text) {
        return std::ranges::count_if(submitEvents, [&](const SessionEvent& submit) {
            return submit.offsetMs < text.offsetMs && mayShareContext(submit, text);
        });
    };
    std::vector<SessionEvent> finalEvents;
    std::set<std::pair<std::optional<QString>, std::ptrdiff_t>> seen;
    for (const SessionEvent& event : events | std::views::filter(isTextInput) | std::views::reverse) {
        if (seen.emplace(event.contextRef, submitsBefore(event)).second) finalEvents.push_back(event);
    }
    std::ranges::reverse(finalEvents);
    return finalEvents;
}

std::optional<quint32> VisualEvidenceEvents::actionDisplayID(const SessionEvent& event,
                                                             const ContextSnapshot* context) {
    if (const auto display = pointerDisplayID(event.payload)) return display;
    const JSONValue::Object* attributes = valueIn(event.payload, u"attributes"_s).object();
    if (const auto display = attributes ? pointerDisplayID(*attributes) : std::nullopt) return display;
    const bool hasDisplay = context && context->windowFrame && context->windowFrame->displayID != 0;
    return hasDisplay ? std::optional(context->windowFrame->displayID) : std::nullopt;
}
