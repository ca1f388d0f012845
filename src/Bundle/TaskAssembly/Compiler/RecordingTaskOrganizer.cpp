#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"

#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/SpokenIntent.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Task = BundleTaskDocument;
using SemanticTaskCompiler::Input;
using SemanticTaskCompiler::InputError;

QString textOf(RecordingTaskOrganizer::Failure::Kind kind) {
    using enum RecordingTaskOrganizer::Failure::Kind;
    switch (kind) {
        case missingNarration:
            return AppText::bilingual(u"录制没有可读的最终讲解，请补充讲解后再整理。原材料已保留。",
                                      u"No final narration is available. Add narration before organizing; materials "
                                      u"are preserved.");
        case notTranscribed:
            return AppText::bilingual(
                u"讲解已录下，但没有转成文字，AI 无法整理。可以听录音后自己写下任务，或重新录制。原材料已保留。",
                u"Your narration was recorded, but not transcribed, so AI can't organize it. Listen to it and write "
                u"the task yourself, or record again; materials are preserved.");
        case onlyLoudspeakers:
            return AppText::bilingual(
                u"每次听到讲解时都有其他程序在放声音，无法确定哪些话是你说的。请关掉声音重新录制。原材料已保留。",
                u"Other programs played sound whenever words were heard, so nobody can tell which of them are yours. "
                u"Turn the sound off and record again; materials are preserved.");
        case inputTooLarge:
            return AppText::bilingual(u"录制超过本次可完整整理的容量，请拆分录制后再试；没有静默省略内容。",
                                      u"The complete recording exceeds this request's capacity. Split it and retry; no "
                                      u"content was silently omitted.");
    }
    Q_UNREACHABLE();
}

std::vector<Task::IntentEvidence> narration(const Task& task) {
    std::vector<Task::IntentEvidence> heard = task.intentEvidence;
    std::erase_if(heard, [](const Task::IntentEvidence& entry) { return Text::isBlank(entry.text); });
    std::ranges::stable_sort(heard, {}, [](const Task::IntentEvidence& entry) {
        return std::tuple(entry.startMs, entry.endMs, uuidText(entry.segmentID));
    });
    return heard;
}

Input::Evidence evidenceOf(const Task::IntentEvidence& entry) {
    QJsonObject content{{u"startMs"_s, entry.startMs}, {u"endMs"_s, entry.endMs}, {u"text"_s, entry.text}};
    if (entry.mayBeMisheard) content[u"mayBeMisheard"_s] = *entry.mayBeMisheard;
    // The request says once for all what the second kind is.
    return {entry.provenance, isUsers(entry) ? u"recording-transcript"_s : u"recording-loudspeakers"_s,
            RecordingTaskOrganizer::jsonText(content)};
}

std::vector<Input::Evidence> narrationProblems(const Task& task) {
    std::vector<Input::Evidence> problems;
    for (const Task::KnownUnknown& unknown : task.knownUnknowns) {
        if (!unknown.id.startsWith(u"narration-")) continue;
        problems.push_back(
            {u"task.json#known-unknown:"_s + unknown.id, RecordingTaskOrganizer::narrationProblem, unknown.detail});
    }
    return problems;
}

/// A sound file may be long, but no piece of evidence is. The words come in sentences with a space after each.
QStringList pieces(const QString& words) {
    constexpr qsizetype usualLength = 4000;
    QStringList pieces;
    for (qsizetype start = 0; start < words.size(); start += pieces.back().size() + 1) {
        const qsizetype end = words.indexOf(u' ', start + usualLength);
        pieces << words.sliced(start, (end < 0 ? words.size() : end) - start);
    }
    return pieces;
}

Input::Evidence evidenceOf(const Task::WorkflowStep& step) {
    QJsonObject content{{u"startMs"_s, step.startMs},
                        {u"endMs"_s, step.endMs},
                        {u"application"_s, step.observedApplicationName.value_or(QString())},
                        {u"window"_s, step.observedWindowTitle.value_or(QString())},
                        {u"actions"_s, toJson(step.actionKinds)},
                        {u"targetRefs"_s, toJson(step.targetLocatorRefs)}};
    if (step.visibleStateEvidence) {
        content[u"visibleStates"_s] = toJson(*step.visibleStateEvidence);
        content[u"observedInputActions"_s] = step.observedActionCount;
        content[u"observationLimit"_s] = step.replayGuidance;
    }
    return {u"task.json#workflow:"_s + step.id,
            step.visibleStateEvidence ? u"recording-visible-state"_s : u"recording-action"_s,
            RecordingTaskOrganizer::jsonText(content)};
}

Input::Evidence evidenceOf(const BundleTargetLocator& target) {
    return {u"task.json#target:"_s + target.id, u"recording-context"_s,
            RecordingTaskOrganizer::jsonText({{u"kind"_s, target.kind},
                                              {u"value"_s, target.value},
                                              {u"name"_s, target.displayName.value_or(QString())}})};
}

Input::Evidence evidenceOf(const Task::CompletedExample& example) {
    return {
        u"task.json#completed-example:"_s + example.id, u"execution-boundary"_s,
        u"Recorded action group; mustNotRepeat=%1 guards unrequested repetition of completed actions, not instructed "
        u"use of the same object."_s.arg(example.mustNotRepeat ? u"true" : u"false")};
}

}  // namespace

RecordingTaskOrganizer::Failure::Failure(Kind kind) : Error(textOf(kind)), kind_(kind) {}

std::optional<RecordingTaskOrganizer::Failure> RecordingTaskOrganizer::missingWords(const Task& task) {
    const std::vector<Task::IntentEvidence> heard = narration(task);
    if (std::ranges::any_of(heard, isUsers<Task::IntentEvidence>) || !addedNotes(task).empty()) return std::nullopt;
    if (!heard.empty()) return Failure(Failure::Kind::onlyLoudspeakers);
    return Failure(SpokenIntent::isOnlyRecorded(task) ? Failure::Kind::notTranscribed
                                                      : Failure::Kind::missingNarration);
}

std::vector<Input::Evidence> RecordingTaskOrganizer::addedNotes(const Task& task) {
    std::vector<Input::Evidence> notes;
    int place = 0;  // stays when the file gets another name with the task
    for (const Task::Addition& addition : task.additions.value_or(std::vector<Task::Addition>())) {
        ++place;
        if (!isUsers(addition) || !addition.transcript || Text::isBlank(addition.transcript->words)) continue;
        int piece = 0;
        for (const QString& text : pieces(addition.transcript->words)) {
            QJsonObject content{{u"text"_s, text}};
            if (addition.transcript->mayBeMisheard) content[u"mayBeMisheard"_s] = true;
            notes.push_back({u"task.json#addition:%1.%2"_s.arg(place).arg(++piece), addedNote, jsonText(content)});
        }
    }
    return notes;
}

Input RecordingTaskOrganizer::makeInput(const Task& task) {
    if (const auto failure = missingWords(task)) throw Failure(*failure);
    Input input{.schemaVersion = SemanticTaskCompiler::inputSchemaV2,
                .sourceTaskID = uuidText(task.bundleID),
                .title = task.title,
                .mode = u"recording-preprocessing"_s,
                .requiresNewInstance = task.nextAction.kind == u"execute-one-new-instance",
                .requiredConfirmationGates = task.dispatch.confirmationGates};
    const auto add = [&](const auto& items) {
        for (const auto& item : items) input.evidence.push_back(evidenceOf(item));
    };
    add(narration(task));
    if (task.recordingContextEvidence) {
        std::ranges::copy(*task.recordingContextEvidence, std::back_inserter(input.evidence));
    } else {
        add(task.observedWorkflow());
        add(task.runtimeScope.observedCandidates);
    }
    std::ranges::move(narrationProblems(task), std::back_inserter(input.evidence));
    for (const Task::CompletedExample& example : task.completedExamples) {
        const auto& boundary = input.evidence.emplace_back(evidenceOf(example));
        input.historicalExamples.push_back({example.id, example.mustNotRepeat, boundary.ref});
    }
    try {
        SemanticTaskCompiler::validateInput(input);
    } catch (const InputError& error) {
        if (error.kind() != InputError::Kind::exceedsLimit) throw;
        throw Failure(Failure::Kind::inputTooLarge);
    }
    return input;
}

std::vector<Input::Evidence> RecordingTaskOrganizer::modelEvidence(const Input& input) {
    std::vector<Input::Evidence> evidence;
    for (const auto& [ref, kind, content] : input.evidence) {
        if (kind.startsWith(u"recording-")) {
            evidence.push_back({u'E' + QString::number(evidence.size() + 1), kind, content});
        }
    }
    return evidence;
}

QString RecordingTaskOrganizer::jsonText(const QJsonObject& members) { return QString::fromUtf8(writeJson(members)); }
