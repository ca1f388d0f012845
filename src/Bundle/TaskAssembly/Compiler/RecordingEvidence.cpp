#include "Bundle/TaskAssembly/Compiler/RecordingEvidence.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/IdleActions.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Session/SemanticAction.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Evidence = SemanticTaskCompiler::Input::Evidence;
using Action = BundleSemanticAction;

/// Without what tells nothing.
QJsonObject tellingMembers(QJsonObject members) {
    for (auto member = members.begin(); member != members.end();) {
        const bool isEmpty = member->isNull() || (member->isString() && member->toString().isEmpty()) ||
                             (member->isArray() && member->toArray().isEmpty());
        member = isEmpty ? members.erase(member) : std::next(member);
    }
    return members;
}

/// So many titles that differ only in their numbers may be places of their own, such as invoices. More are one window
/// that changes its title by itself, such as a player's.
constexpr qsizetype mostNumberedTitles = 20;

QJsonObject membersOf(const ContextSnapshot& context) {
    const QString program = context.bundleIdentifier.value_or(QString());
    return tellingMembers({{u"application"_s, context.applicationName.value_or(program)},
                           {u"window"_s, context.windowTitle.value_or(QString())},
                           {u"url"_s, context.url.value_or(QString())},
                           {u"document"_s, context.documentPath.value_or(QString())},
                           {u"workspace"_s, context.workspacePath.value_or(QString())}});
}

QJsonObject withoutNumbers(QJsonObject place) {
    static const QRegularExpression number(u"\\d+"_s, QRegularExpression::UseUnicodePropertiesOption);
    place[u"window"_s] = place[u"window"].toString().replace(number, u"0"_s);
    return place;
}

/// The places where the user was, each with the times at which the user came there.
class Places {
  public:
    explicit Places(const std::vector<ContextSnapshot>& contexts) {
        QHash<QJsonObject, QSet<QString>> titles;
        for (const ContextSnapshot& context : contexts) {
            titles[withoutNumbers(membersOf(context))].insert(context.windowTitle.value_or(QString()));
        }
        for (const ContextSnapshot& context : contexts) {
            const QJsonObject members = membersOf(context);
            const QJsonObject window = withoutNumbers(members);
            add(context, members, titles[window].size() > mostNumberedTitles ? window : members);
        }
    }

    /// The name under which the model knows the place of this context.
    QString nameOf(const std::optional<QString>& contextRef) const {
        const auto place = contextRef ? places_.find(*contextRef) : places_.end();
        return place == places_.end() ? contextRef.value_or(QString()) : told_[place->second].id;
    }

    bool tell(const BundleTargetLocator& target) const { return values_.contains(target.value); }

    std::vector<Evidence> evidence() const {
        std::vector<Evidence> list;
        for (const auto& [id, members, times] : told_) {
            QJsonObject content = members;
            content[u"id"_s] = id;
            content[u"timesMs"_s] = times;
            list.push_back(
                {u"context.json#context:"_s + id, u"recording-context"_s, RecordingTaskOrganizer::jsonText(content)});
        }
        return list;
    }

  private:
    struct Place {
        QString id;
        QJsonObject members;
        QJsonArray times;
    };

    /// Contexts of one place have the same `key`. The place is told as it was first seen.
    void add(const ContextSnapshot& context, const QJsonObject& members, const QJsonObject& key) {
        for (const auto& value : {context.bundleIdentifier, context.windowTitle, context.url, context.documentPath,
                                  context.workspacePath}) {
            if (value) values_.insert(*value);
        }
        const auto known = placesByKey_.constFind(key);
        const std::size_t place = known == placesByKey_.cend() ? told_.size() : *known;
        if (place == told_.size()) {
            placesByKey_[key] = place;
            told_.push_back({context.id, members, {}});
        }
        if (place != last_) told_[place].times.append(context.offsetMs);
        last_ = place;
        places_[context.id] = place;
    }

    std::vector<Place> told_;
    QHash<QJsonObject, std::size_t> placesByKey_;
    std::optional<std::size_t> last_;        ///< where the user is
    std::map<QString, std::size_t> places_;  ///< of the contexts, by their ids
    std::set<QString> values_;
};

Evidence evidenceOf(const BundleTargetLocator& target) {
    return {u"context.json#target:"_s + target.id, u"recording-context"_s,
            RecordingTaskOrganizer::jsonText(tellingMembers({{u"kind"_s, target.kind},
                                                             {u"value"_s, target.value},
                                                             {u"name"_s, target.displayName.value_or(QString())}}))};
}

/// The actions that did something, without those events that only another one explains: the press behind a click, and
/// what is left of a copy beside its keys. Only the keys tell for sure where something was copied: a moment later the
/// user may be elsewhere.
std::vector<Action> distinctActions(const BundleContextDocument& recording) {
    const std::vector<Action> actions = IdleActions::leaveOut(recording.semanticActions, recording.observedContexts);
    std::vector<Action> distinct = actions;
    std::set<QUuid> leftOut = SemanticActions::explainedEvents(actions);
    for (const Action* click : IdleActions::vainClicks(actions, recording.observedContexts)) {
        leftOut.insert(click->sourceEventID);
    }
    for (const Action& change : actions) {
        const Action* const keys = IdleActions::keysFor(change, actions);
        if (!keys) continue;
        Action& kept = distinct[keys - actions.data()];
        kept.outputAssetRefs = change.outputAssetRefs;
        kept.attributes = change.attributes;
        leftOut.insert(change.sourceEventID);
    }
    std::erase_if(distinct, [&](const Action& action) { return leftOut.contains(action.sourceEventID); });
    return distinct;
}

/// What an action tells beside its kind, time and place.
JSONValue::Object tellingAttributes(const JSONValue::Object& attributes) {
    JSONValue::Object telling;
    for (const QString& key :
         {u"contentKind"_s, SemanticAction::markerNumber, SemanticAction::elementName, SemanticAction::elementRole,
          SemanticAction::elementWindow, SemanticAction::elementApplication, u"observedText"_s,
          SemanticAction::dropRole, SemanticAction::dropName, SemanticAction::dropWindow, SemanticAction::sourceFolder,
          SemanticAction::menuOwnerName, SemanticAction::closesWindow, SemanticAction::newFolder,
          SemanticAction::fileNames, SemanticAction::fileCount}) {
        telling[key] = valueIn(attributes, key);
    }
    if (!SemanticActions::elementOf(attributes).role) telling.erase(SemanticAction::elementRole);
    // How sure the texts are that were read from the screen
    for (const JSONValue& item : valueIn(attributes, u"textItems"_s).elements()) {
        const JSONValue* confidence = item.member(u"confidence"_s);
        if (!confidence || !confidence->number()) continue;
        JSONValue& lowest = telling[u"minimumOCRConfidence"_s];
        if (lowest.isNull() || *confidence->number() < *lowest.number()) lowest = *confidence;
    }
    return telling;
}

QJsonObject membersOf(const Action& action, const Places& places, const RecordingEvidence::CopiedTexts& copiedTexts) {
    QJsonObject members = JSONValue(tellingAttributes(action.attributes)).toQJson().toObject();
    members[u"kind"_s] = action.kind;
    if (!SemanticActions::isInOtherWindow(action)) members[u"contextRef"_s] = places.nameOf(action.contextRef);
    for (const QString& asset : action.outputAssetRefs) {
        const auto text = copiedTexts.find(asset);
        if (text != copiedTexts.end()) members[u"copiedText"_s] = text->second;
    }
    return tellingMembers(members);
}

/// The same done several times in a row, such as clicks in one window, is one piece of evidence.
std::vector<Evidence> evidenceOf(const std::vector<Action>& actions, const Places& places,
                                 const RecordingEvidence::CopiedTexts& copiedTexts) {
    std::vector<Evidence> evidence;
    for (auto first = actions.begin(); first != actions.end();) {
        QJsonObject members = membersOf(*first, places, copiedTexts);
        const auto next = std::find_if(std::next(first), actions.end(), [&](const Action& action) {
            return membersOf(action, places, copiedTexts) != members;
        });
        members[u"timeMs"_s] = first->occurredAtMs;
        if (next - first > 1) {
            members[u"times"_s] = qint64{next - first};
            members[u"untilMs"_s] = std::prev(next)->occurredAtMs;
        }
        const bool isSeen = first->kind == VisibleStates::actionKind;
        evidence.push_back({u"context.json#action:"_s + first->id,
                            isSeen ? u"recording-visible-state"_s : u"recording-action"_s,
                            RecordingTaskOrganizer::jsonText(members)});
        first = next;
    }
    return evidence;
}

}  // namespace

std::vector<Evidence> RecordingEvidence::of(const BundleContextDocument& recording, const CopiedTexts& copiedTexts) {
    const Places places(recording.observedContexts);
    std::vector<Evidence> evidence = places.evidence();
    for (const BundleTargetLocator& target : recording.targetLocators) {
        if (!places.tell(target)) evidence.push_back(evidenceOf(target));
    }
    std::ranges::move(evidenceOf(distinctActions(recording), places, copiedTexts), std::back_inserter(evidence));
    return evidence;
}
