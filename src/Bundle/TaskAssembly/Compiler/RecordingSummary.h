#pragma once

#include "Core/Models/Semantic/SemanticTaskCandidate.h"
#include "Core/Models/Semantic/SemanticTaskInput.h"

/// What a language model writes about a recording. All else in the draft of a task comes from the recording.
struct RecordingSummary {
    struct Claim {
        QString text;
        std::vector<QString> evidenceRefs;

        void describe(JsonMembers& json);
    };

    struct Step {
        QString label;
        QString instruction;
        std::vector<QString> evidenceRefs;

        void describe(JsonMembers& json);
    };

    static constexpr QLatin1StringView currentSchema{"recording-summary.v1"};

    QString schemaVersion;
    Claim objective;
    std::vector<Claim> inputs;
    std::vector<Step> workflow;
    std::vector<Claim> completionCriteria;
    std::vector<Claim> unknowns;

    /// The part of a draft that the model has written.
    static RecordingSummary of(const SemanticTaskCompiler::Candidate& draft);
    /// The whole draft.
    SemanticTaskCompiler::Candidate draft(const SemanticTaskCompiler::Input& input) const;

    /// All that people read.
    std::vector<QString*> texts();
    /// The references of each claim and step, in the order in which issues count them.
    std::vector<std::vector<QString>*> citations();

    void describe(JsonMembers& json);
};
