#include "Bundle/TaskAssembly/Compiler/RecordingLimits.h"
#include "Bundle/TaskAssembly/Compiler/RecordingSummaryTexts.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/VisibleText.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace SemanticTaskCompiler;

namespace {

using Code = Issue::Code;
using Keys = QStringList;

struct Rejection final : std::exception {
    Issue issue;

    explicit Rejection(Issue reason) : issue(std::move(reason)) {}
};

void require(bool isKept, Code code, const QString& detail, const QString& path = u"$"_s) {
    if (!isKept) throw Rejection({code, path, detail});
}

bool hasExactly(const QJsonValue& value, Keys keys) {
    keys.sort();
    return value.isObject() && value.toObject().keys() == keys;
}

/// What is no list is left to the decoder.
bool allHaveExactly(const QJsonValue& list, const Keys& keys) {
    return std::ranges::all_of(list.toArray(), [&](const QJsonValue& item) { return hasExactly(item, keys); });
}

bool claimsHaveExactly(const QJsonObject& answer, const Keys& keys) {
    return hasExactly(answer[u"objective"], keys) && allHaveExactly(answer[u"inputs"], keys) &&
           allHaveExactly(answer[u"completionCriteria"], keys) && allHaveExactly(answer[u"unknowns"], keys);
}

/// The references of the evidence that the model was shown, or of the narration in it.
QStringList recordingRefs(const Input& input, const QString& kind = u"recording-"_s) {
    QStringList refs;
    for (const Input::Evidence& item : input.evidence) {
        if (item.kind.startsWith(kind)) refs.push_back(item.ref);
    }
    return refs;
}

/// Puts the recording's own references in the place of the short ones, each once. Unknown ones stay, to be found later.
void resolveReferences(RecordingSummary& summary, const Input& input) {
    const QStringList refs = recordingRefs(input);
    QHash<QString, QString> meant;
    for (const Input::Evidence& shown : RecordingTaskOrganizer::modelEvidence(input)) {
        meant[shown.ref] = refs[meant.size()];
    }
    for (const QString& ref : refs) meant[ref] = ref;
    for (std::vector<QString>* citations : summary.citations()) {
        for (QString& citation : *citations) {
            citation = meant.value(citation, meant.value(citation.toUpper(), citation));
        }
        *citations = Text::withoutRepeats(*citations);
    }
}

RecordingSummary readAnswer(const QJsonObject& answer, const Input& input) {
    require(hasExactly(answer, {u"schemaVersion"_s, u"objective"_s, u"inputs"_s, u"workflow"_s, u"completionCriteria"_s,
                                u"unknowns"_s}),
            Code::unexpectedJSONShape, u"Unexpected summary fields."_s);
    require(claimsHaveExactly(answer, {u"text"_s, u"evidenceRefs"_s}) && answer[u"workflow"].isArray() &&
                allHaveExactly(answer[u"workflow"], {u"label"_s, u"instruction"_s, u"evidenceRefs"_s}),
            Code::unexpectedJSONShape, u"Unexpected nested summary fields."_s);
    auto summary = fromJson<RecordingSummary>(answer);
    // The user checks them, and an agent reads them: both shall see the same.
    for (QString* text : summary.texts()) *text = Text::visible(*text);
    resolveReferences(summary, input);
    return summary;
}

/// A draft that was accepted before. All that the model does not write must be as it would be written today.
RecordingSummary readStoredDraft(const QJsonObject& draft, const Input& input) {
    using Mode = Candidate::TargetSelectionMode;
    const auto candidate = fromJson<Candidate>(draft);
    require(claimsHaveExactly(draft, {u"text"_s, u"evidenceRefs"_s, u"targetRefs"_s, u"confidence"_s}) &&
                allHaveExactly(draft[u"workflow"], {u"id"_s, u"order"_s, u"label"_s, u"instruction"_s,
                                                    u"evidenceRefs"_s, u"targetRefs"_s, u"confidence"_s}) &&
                allHaveExactly(draft[u"historicalExamplesToExclude"], {u"id"_s, u"mustNotRepeat"_s}),
            Code::unexpectedJSONShape, u"Unexpected nested envelope fields."_s);
    RecordingSummary summary = RecordingSummary::of(candidate);
    Candidate expected = summary.draft(input);
    if (candidate.targetSelection.mode == Mode::runtimeSelectedNewInstance) {
        expected.targetSelection.mode = Mode::runtimeSelectedNewInstance;  // never wrong: it asks for less
    }
    require(candidate == expected && draft.keys() == toJson(candidate).toObject().keys() &&
                hasExactly(draft[u"targetSelection"], {u"mode"_s, u"targetRefs"_s, u"evidenceRefs"_s}),
            Code::confirmationGateViolation, u"Execution envelope differs from the source contract."_s);
    return summary;
}

bool isText(const QString& text) { return !Text::isBlank(text) && text.toUcs4().size() <= RecordingLimits::textLength; }

bool areReferences(const std::vector<QString>& refs) {
    return !refs.empty() && refs.size() <= 1024 && Text::withoutRepeats(refs).size() == refs.size() &&
           std::ranges::all_of(refs, [](const QString& ref) { return !ref.isEmpty() && ref.toUcs4().size() <= 512; });
}

void validate(RecordingSummary& summary, const Input& input) {
    const auto hasAtMost = [](const auto& list, int most) { return std::ssize(list) <= most; };
    require(summary.schemaVersion == RecordingSummary::currentSchema &&
                hasAtMost(summary.inputs, RecordingLimits::inputs) && !summary.workflow.empty() &&
                hasAtMost(summary.workflow, RecordingLimits::steps) && !summary.completionCriteria.empty() &&
                hasAtMost(summary.completionCriteria, RecordingLimits::completionCriteria) &&
                hasAtMost(summary.unknowns, RecordingLimits::unknowns),
            Code::valueOutOfBounds, u"Summary dimensions are invalid."_s);
    const QStringList spoken =
        recordingRefs(input, u"recording-transcript"_s) + recordingRefs(input, RecordingTaskOrganizer::addedNote);
    require(
        std::ranges::any_of(summary.objective.evidenceRefs, [&](const QString& ref) { return spoken.contains(ref); }),
        Code::missingEvidenceReference, u"Objective requires narration evidence."_s, u"$.objective"_s);
    require(std::ranges::all_of(summary.texts(), [](const QString* text) { return isText(*text); }),
            Code::valueOutOfBounds, u"Empty or oversized summary text."_s);

    const QStringList refs = recordingRefs(input);
    const QSet<QString> known(refs.begin(), refs.end());
    int index = 0;
    for (const std::vector<QString>* cited : summary.citations()) {
        const QString path = u"$.items[%1]"_s.arg(index++);
        require(areReferences(*cited), Code::valueOutOfBounds, u"Empty or oversized text/references."_s, path);
        require(std::ranges::all_of(*cited, [&](const QString& ref) { return known.contains(ref); }),
                Code::unknownEvidenceReference, u"A reference does not exist in the recording."_s, path);
    }
}

Compilation accepted(const QByteArray& responseData, const Input& input) {
    require(responseData.size() <= maximumResponseBytes, Code::responseTooLarge, u"Response too large."_s);
    const QJsonValue answer = parseJson(responseData);
    require(!answer.isArray(), Code::unexpectedJSONShape, u"Unexpected summary fields."_s);
    if (!answer.isObject()) throw JsonError(u"A bare value"_s);
    const QJsonObject members = answer.toObject();
    RecordingSummary summary = members[u"schemaVersion"] == QString(candidateSchemaV2) ? readStoredDraft(members, input)
                                                                                       : readAnswer(members, input);
    validate(summary, input);
    Candidate candidate = summary.draft(input);
    require(writeJson(toJson(candidate)).size() <= maximumResponseBytes, Code::responseTooLarge,
            u"Resolved source references exceed the response budget."_s);
    return {std::move(candidate), RecordingSummaryTexts::taskInstruction(summary),
            RecordingSummaryTexts::workflow(summary)};
}

}  // namespace

Outcome RecordingTaskOrganizer::compile(const QByteArray& responseData, const Input& input) {
    try {
        return accepted(responseData, input);
    } catch (const Rejection& rejection) {
        return std::vector{rejection.issue};
    } catch (const JsonError&) {
        return std::vector{Issue{Code::invalidJSON, u"$"_s, u"Could not decode the recording summary."_s}};
    }
}

bool RecordingTaskOrganizer::saysTheSame(const Compilation& stored, const Compilation& accepted) {
    if (stored == accepted) return true;
    return accepted.candidate.schemaVersion == candidateSchemaV2 && stored.candidate == accepted.candidate &&
           stored.workflowText == accepted.workflowText &&
           RecordingSummaryTexts::isTaskInstruction(stored.taskInstructionText,
                                                    RecordingSummary::of(accepted.candidate));
}
