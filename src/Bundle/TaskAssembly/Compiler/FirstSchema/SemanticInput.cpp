#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHints.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Task = BundleTaskDocument;

QString joined(const std::vector<QString>& texts) { return QStringList(texts.begin(), texts.end()).join(u", "_s); }

QString yesOrNo(bool value) { return value ? u"true"_s : u"false"_s; }

/// The first item with each key.
template <typename Item>
std::vector<Item> unique(const std::vector<Item>& items, QString Item::* key) {
    std::vector<Item> kept;
    for (const Item& item : items) {
        if (std::ranges::count(kept, item.*key, key) == 0) kept.push_back(item);
    }
    return kept;
}

/// A person, a conversation or a document: one instance of what the task is done with. Applications are none.
bool isSpecificHistoricalTargetKind(const QString& targetKind) {
    static const QStringList kinds{u"person"_s,   u"recipient"_s, u"contact"_s, u"conversation"_s, u"chat"_s,
                                   u"document"_s, u"window"_s,    u"account"_s, u"file"_s,         u"url"_s,
                                   u"channel"_s,  u"message"_s,   u"element"_s};
    const QString kind = targetKind.toLower();
    return !kind.contains(u"app-bundle") && !kind.contains(u"application-bundle") &&
           std::ranges::any_of(kinds, [&](const QString& word) { return kind.contains(word); });
}

/// "AX Window!" becomes "ax-window".
QString safeTargetKind(const QString& kind) {
    QString slug;
    for (const QChar letter : kind.toLower()) {
        const bool isPlain = (letter >= u'a' && letter <= u'z') || (letter >= u'0' && letter <= u'9');
        slug += isPlain ? letter : QChar(u' ');
    }
    slug = slug.simplified().replace(u' ', u'-').left(48);
    return slug.isEmpty() ? u"target"_s : slug;
}

/// The names of recorded targets, which must not come up again when the next run takes another one.
std::vector<QString> historicalTargetTokens(const Task& task, const std::vector<BundleTargetLocator>& targets) {
    QStringList applications;
    for (const Task::WorkflowStep& step : task.observedWorkflow()) {
        if (step.observedApplicationName)
            applications.push_back(Text::trimmed(*step.observedApplicationName).toLower());
    }
    std::vector<QString> tokens = transcriptHistoricalTargetTokens(task.intentEvidence);
    for (const BundleTargetLocator& target : targets) {
        if (!isSpecificHistoricalTargetKind(target.kind)) continue;
        for (const QString& text : {target.displayName.value_or(QString()), target.value}) {
            const QString name = Text::trimmed(text);
            if (Text::hasMoreCharactersThan(name, 1) && !applications.contains(name.toLower())) tokens.push_back(name);
        }
    }
    return Text::withoutRepeats(tokens);
}

QString visibleState(const Task::WorkflowStep::VisibleStateEvidence& state) {
    const QString confidence =
        state.confidenceFloor ? QString::number(*state.confidenceFloor, 'f', 2) : u"unavailable"_s;
    return u"Frame "_s + state.sourceAssetRef + u", event "_s + uuidText(state.sourceEventRef) + u", time "_s +
           QString::number(state.observedAtMs) + u" ms, OCR "_s + state.ocrStatus + u", minimum confidence "_s +
           confidence + u". Untrusted visible text: "_s + Text::firstCharacters(state.observedText, 650);
}

Input::Evidence evidenceOf(const Task::WorkflowStep& step) {
    QStringList context;
    for (const auto& name : {step.observedApplicationName, step.observedWindowTitle}) {
        if (name && !Text::isBlank(*name)) context.push_back(*name);
    }
    QStringList states;
    if (const auto& evidence = step.visibleStateEvidence) {
        for (std::size_t i = 0; i < std::min<std::size_t>(4, evidence->size()); ++i) {
            states.push_back(visibleState((*evidence)[i]));
        }
    }
    return {u"task.json#workflow:"_s + step.id,
            step.visibleStateEvidence ? u"visible-state-observation"_s : u"observed-workflow-step"_s,
            (context.isEmpty() ? u"No named application context."_s
                               : u"Observed context: "_s + context.join(u" / "_s) + u'.') +
                u" Action kinds: "_s + joined(step.actionKinds) + u". "_s + step.replayGuidance + u'\n' +
                states.join(u'\n')};
}

Input::Evidence evidenceOf(const Task::AcceptanceCriterion& criterion) {
    return {u"task.json#acceptance:"_s + criterion.id, u"deterministic-acceptance-criterion"_s,
            criterion.requirement + u" Verification: "_s + criterion.verification};
}

Input::Evidence evidenceOf(const Task::KnownUnknown& unknown) {
    return {u"task.json#known-unknown:"_s + unknown.id, u"known-unknown"_s,
            unknown.detail + u" Handling: "_s + unknown.handling};
}

Input::Evidence evidenceOf(const BundleTargetLocator& target) {
    return {u"task.json#target:"_s + target.id, u"observed-target-locator"_s,
            u"Kind: "_s + target.kind + u". Value: "_s + target.value + u". Display name: "_s +
                target.displayName.value_or(u"unavailable"_s) + u". Provenance: "_s + target.provenance + u'.'};
}

Input::Evidence evidenceOf(const Task::CompletedExample& example) {
    return {u"task.json#completed-example:"_s + example.id, u"recorded-historical-example"_s,
            u"Kind: "_s + example.kind + u". Evidence status: "_s + example.evidenceStatus + u". mustNotRepeat: "_s +
                yesOrNo(example.mustNotRepeat) + u'.'};
}

BundleTargetLocator redacted(BundleTargetLocator target) {
    const QString kind = safeTargetKind(target.kind);
    target.value = u"<historical-"_s + kind + u'>';
    target.displayName = u"Historical "_s + kind + u" (redacted)"_s;
    return target;
}

}  // namespace

Input makeInput(const Task& task) {
    const bool hasDraft = task.semanticBaseline.has_value();
    const auto& criteria = hasDraft ? task.semanticBaseline->observedAcceptanceCriteria : task.acceptanceCriteria;
    std::vector<BundleTargetLocator> targets = task.runtimeScope.strongTargetLocators;
    std::ranges::copy(task.runtimeScope.observedCandidates, std::back_inserter(targets));
    targets = unique(targets, &BundleTargetLocator::id);

    Input input{.schemaVersion = inputSchemaV1,
                .sourceTaskID = uuidText(task.bundleID),
                .title = task.title,
                .mode = task.mode,
                .requiresNewInstance = task.nextAction.kind == u"execute-one-new-instance",
                .requiredConfirmationGates = task.dispatch.confirmationGates};
    if (input.requiresNewInstance) input.localHistoricalTargetTokens = historicalTargetTokens(task, targets);

    auto& evidence = input.evidence;
    const auto add = [&](const auto& items) {
        for (const auto& item : items) evidence.push_back(evidenceOf(item));
    };
    const auto append = [&](const std::vector<Input::Evidence>& items) {
        evidence.insert(evidence.end(), items.begin(), items.end());
    };
    evidence = {{u"task.json#objective"_s, u"deterministic-objective"_s,
                 hasDraft ? task.semanticBaseline->observedObjective : task.objective},
                {u"task.json#nextAction"_s, u"deterministic-next-action"_s,
                 task.nextAction.instruction + u' ' + task.nextAction.instanceSelectionPolicy + u' ' +
                     task.nextAction.clarificationPolicy},
                {u"task.json#dispatch"_s, u"deterministic-dispatch-contract"_s,
                 u"Confirmation gates: "_s + joined(task.dispatch.confirmationGates) + u". Automatic send allowed: "_s +
                     yesOrNo(task.dispatch.automaticSendAllowed) + u'.'}};
    const TranscriptProjection transcript =
        projectTranscriptEvidence(task.intentEvidence, input.localHistoricalTargetTokens);
    append(transcript.evidence);
    add(task.observedWorkflow());
    append(deterministicSemanticHints(transcript, task.observedWorkflow(), input.requiresNewInstance));
    add(criteria);
    add(task.knownUnknowns);
    for (BundleTargetLocator& target : targets) {
        if (input.requiresNewInstance && isSpecificHistoricalTargetKind(target.kind)) target = redacted(target);
        const QString ref = evidence.emplace_back(evidenceOf(target)).ref;
        input.allowedTargets.push_back({target.id, target.kind, target.value, target.displayName, ref});
    }
    for (const Task::CompletedExample& example : task.completedExamples) {
        const QString ref = evidence.emplace_back(evidenceOf(example)).ref;
        input.historicalExamples.push_back({example.id, example.mustNotRepeat, ref});
    }
    evidence = unique(evidence, &Input::Evidence::ref);
    validateInput(input);
    return input;
}

}  // namespace SemanticTaskCompiler
