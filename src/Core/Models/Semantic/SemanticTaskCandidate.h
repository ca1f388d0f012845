#pragma once

#include "Core/Text/RawValue.h"

#include <vector>

class JsonMembers;

namespace SemanticTaskCompiler {

/// The draft of a task as a language model worded it, each statement with the evidence it rests on.
///
/// Reading one checks its form only; whether the evidence exists and the limits are kept is judged later.
struct Candidate {
    struct Claim {
        QString text;
        std::vector<QString> evidenceRefs;
        std::vector<QString> targetRefs;
        double confidence = 0;

        bool operator==(const Claim&) const = default;
        void describe(JsonMembers& json);
    };

    struct WorkflowStep {
        QString id;
        qint64 order = 0;  ///< counts from 1
        QString label;
        QString instruction;
        std::vector<QString> evidenceRefs;
        std::vector<QString> targetRefs;
        double confidence = 0;

        bool operator==(const WorkflowStep&) const = default;
        void describe(JsonMembers& json);
    };

    enum class TargetSelectionMode {
        runtimeSelectedNewInstance,  ///< the run picks a new instance; no recorded target may be named
        observedTarget,              ///< the run works on a target seen in the recording
        taskDefinedScope,            ///< the task text itself says what to work on
    };

    struct TargetSelection {
        TargetSelectionMode mode{};
        std::vector<QString> targetRefs;
        std::vector<QString> evidenceRefs;

        bool operator==(const TargetSelection&) const = default;
        void describe(JsonMembers& json);
    };

    struct HistoricalExampleExclusion {
        QString id;
        bool mustNotRepeat = false;

        bool operator==(const HistoricalExampleExclusion&) const = default;
        void describe(JsonMembers& json);
    };

    QString schemaVersion;  ///< one of candidateSchemaV1 and candidateSchemaV2
    Claim objective;
    std::vector<Claim> inputs;
    std::vector<WorkflowStep> workflow;
    std::vector<Claim> completionCriteria;
    TargetSelection targetSelection;
    std::vector<HistoricalExampleExclusion> historicalExamplesToExclude;
    std::vector<QString> confirmationGates;
    std::vector<Claim> unknowns;

    bool operator==(const Candidate&) const = default;
    void describe(JsonMembers& json);
};

/// Answers of a model, and drafts that the recording organiser made from a summary.
inline constexpr QLatin1StringView candidateSchemaV1("semantic-task-candidate.v1");
inline constexpr QLatin1StringView candidateSchemaV2("semantic-task-candidate.v2");

}  // namespace SemanticTaskCompiler

template <>
struct RawValues<SemanticTaskCompiler::Candidate::TargetSelectionMode> {
    static constexpr std::array texts{"runtime-selected-new-instance", "observed-target", "task-defined-scope"};
};
