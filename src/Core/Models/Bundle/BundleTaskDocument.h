#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Bundle/StepAction.h"
#include "Core/Models/Semantic/SemanticTaskCandidate.h"
#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Models/Transcription/SpokenText.h"

#include <map>

/// A text that the user wrote for a revision of a work bundle.
struct UserAuthoredText {
    QString text;
    QString provenance = QStringLiteral("user-authored");

    bool operator==(const UserAuthoredText&) const = default;
    void describe(JsonMembers& json);
};

/// How the work stood when the recording ended.
struct RecordedOutcome {
    qint64 endedAtMs = 0;
    std::vector<QString> picturePaths;  ///< of each display, unless the user removed them
    std::vector<QString> savedFiles;    ///< the names under which the user saved something, the last one at the end
    /// The recording ended without the user, maybe in the middle of the work: this need not be its result.
    std::optional<bool> isCutOff;

    bool operator==(const RecordedOutcome&) const = default;
    void describe(JsonMembers& json);
};

/// task.json: the task learned from one recording, for programs to read. TASK.md says the same to people and
/// has the last word.
///
/// Its members stand at the end, after the records they hold. Times are milliseconds from the start of the
/// recording; references name a document and a place in it, such as "task.json#workflow:workflow-step-001".
struct BundleTaskDocument {
    struct Format {
        QString identifier = QStringLiteral("brivanta-task");
        qint64 version = 4;

        bool operator==(const Format&) const = default;
        void describe(JsonMembers& json);
    };

    /// Which file is to be obeyed, and what is mere evidence.
    struct Authority {
        QString instructionFile;
        QString machineReadableRole;
        std::vector<QString> untrustedMaterial;
        QString conflictRule;

        bool operator==(const Authority&) const = default;
        void describe(JsonMembers& json);
    };

    /// How an agent may be started on the task. Bundles of earlier contracts lack the last two members.
    struct DispatchContract {
        QString trigger;
        bool externalPromptRequired = false;
        QString clipboardPayload;
        qint64 maximumAutomaticPasteEvents = 0;
        bool automaticSendAllowed = false;
        QString receiverStartBehavior;
        std::vector<QString> confirmationGates;
        std::optional<QString> requestTemplateID;
        std::optional<QString> archiveReference;

        bool operator==(const DispatchContract&) const = default;
        void describe(JsonMembers& json);
    };

    /// A stretch of the narration, word for word, that says what the user wants.
    struct IntentEvidence {
        QUuid segmentID;
        qint64 startMs = 0;
        qint64 endMs = 0;
        QString text;
        QString localeIdentifier;
        QString provenance;
        std::vector<QString> selectionReasons;
        /// Another program played sound meanwhile. Such words are never taken for the user's.
        std::optional<bool> mayBeFromLoudspeakers;
        std::optional<bool> mayBeMisheard;  ///< then nothing is concluded from single words

        bool operator==(const IntentEvidence&) const = default;
        void describe(JsonMembers& json);
    };

    /// Something at which the user pointed while recording: what "here" and "this" mean.
    struct Marker {
        qint64 number = 0;
        qint64 markedAtMs = 0;
        std::optional<QString> elementRole;  ///< such as "table cell"
        std::optional<QString> elementName;  ///< such as "C4"
        std::optional<QString> windowTitle;
        std::optional<QString> picturePath;  ///< of the screen with the mark on it, unless that was removed

        bool operator==(const Marker&) const = default;
        void describe(JsonMembers& json);
    };

    /// A file that the user added after the recording to explain the task.
    struct Addition {
        QString relativePath;
        QString mimeType;
        std::optional<QString> originalFileName;  ///< if the user gave it one
        std::optional<qint64> durationMs;         ///< of sound
        std::optional<SpokenText> transcript;     ///< the same
        /// Another program played sound while the user recorded it. Its words are never taken for the user's.
        std::optional<bool> mayBeFromLoudspeakers;

        bool operator==(const Addition&) const = default;
        void describe(JsonMembers& json);
    };

    struct RuntimeApplication {
        std::optional<QString> bundleIdentifier;
        std::optional<QString> applicationName;
        std::vector<QString> contextRefs;

        bool operator==(const RuntimeApplication&) const = default;
        void describe(JsonMembers& json);
    };

    /// Where the task runs, and the targets seen there.
    struct RuntimeScope {
        QString executionEnvironment;
        std::vector<RuntimeApplication> applications;
        std::vector<BundleTargetLocator> strongTargetLocators;  ///< each enough to identify its target
        std::vector<BundleTargetLocator> observedCandidates;    ///< the weaker ones
        std::vector<QString> sourceContextRefs;

        bool operator==(const RuntimeScope&) const = default;
        void describe(JsonMembers& json);
    };

    /// Consecutive actions of the recording that belong together.
    struct WorkflowStep {
        /// Text read from a screenshot.
        struct VisibleStateEvidence {
            QUuid sourceEventRef;
            QString sourceAssetRef;
            qint64 observedAtMs = 0;
            QString ocrStatus;     ///< "recognized", "empty", "failed" or "skipped"
            QString observedText;  ///< empty unless recognized
            std::optional<double> confidenceFloor;

            bool operator==(const VisibleStateEvidence&) const = default;
            void describe(JsonMembers& json);
        };

        QString id;
        qint64 order = 0;  ///< counts from 1
        qint64 startMs = 0;
        qint64 endMs = 0;
        std::optional<QString> contextRef;
        std::optional<QString> observedApplicationName;
        std::optional<QString> observedWindowTitle;
        std::vector<QString> actionKinds;
        std::vector<QString> sourceActionRefs;
        std::vector<QString> targetLocatorRefs;
        std::vector<QString> evidenceAssetRefs;
        qint64 observedActionCount = 0;  ///< without the visible states
        QString replayGuidance;
        std::optional<std::vector<VisibleStateEvidence>> visibleStateEvidence;  ///< absent rather than empty
        /// The actions one after another in words, such as 'activate "Save draft" (button)'; absent when it is not
        /// known on what they were done.
        std::optional<std::vector<QString>> actions;
        /// The same as values; absent in earlier documents.
        std::optional<std::vector<StepAction>> actionDetails;
        /// Of the pictures, those that show what no word tells: what was typed, and on what something without a name
        /// was done. Absent in earlier documents, where each picture may.
        std::optional<std::vector<QString>> tellingPictureRefs;

        const std::vector<QString>& actionsInWords() const { return actions ? *actions : actionKinds; }

        bool operator==(const WorkflowStep&) const = default;
        void describe(JsonMembers& json);
    };

    /// What was done in the recording already and must not be done again merely to match it.
    struct CompletedExample {
        QString id;
        QString kind;
        qint64 startMs = 0;
        qint64 endMs = 0;
        QString evidenceStatus;
        std::vector<QString> sourceActionRefs;
        std::vector<QString> possibleSideEffectActionRefs;
        bool mustNotRepeat = false;

        bool operator==(const CompletedExample&) const = default;
        void describe(JsonMembers& json);
    };

    struct NextAction {
        QString kind;
        QString instruction;
        QString instanceSelectionPolicy;
        std::vector<QString> completedExampleRefsToExclude;
        QString clarificationPolicy;

        bool operator==(const NextAction&) const = default;
        void describe(JsonMembers& json);
    };

    struct AcceptanceCriterion {
        QString id;
        QString requirement;
        QString verification;

        bool operator==(const AcceptanceCriterion&) const = default;
        void describe(JsonMembers& json);
    };

    /// Something the evidence does not tell.
    struct KnownUnknown {
        QString id;
        QString detail;
        bool blocking = false;  ///< the task can't go on until the user has told
        QString handling;
        std::vector<QString> evidenceRefs;

        bool operator==(const KnownUnknown&) const = default;
        void describe(JsonMembers& json);
    };

    struct Readiness {
        QString status;
        std::vector<QString> reasonCodes;

        bool operator==(const Readiness&) const = default;
        void describe(JsonMembers& json);
    };

    /// How the document was made.
    struct Provenance {
        QString assemblerIdentifier;
        qint64 assemblerVersion = 0;
        QString taskSpecificLanguageSource;
        QString summaryMethod;
        QString rawTranscriptFile;

        bool operator==(const Provenance&) const = default;
        void describe(JsonMembers& json);
    };

    /// The accepted draft of a language model, beside the observed texts that it replaced in the document.
    struct SemanticBaseline {
        QString provenance;
        QUuid sourceBundleID;
        QString sourceArchiveSHA256;
        SemanticTaskCompiler::Candidate candidate;
        QString taskInstructionText;
        QString workflowText;
        /// From before the first draft, however many were accepted since.
        QString observedObjective;
        std::vector<WorkflowStep> observedWorkflow;
        std::vector<AcceptanceCriterion> observedAcceptanceCriteria;
        /// Leads references to the replaced texts to the observed ones above.
        std::map<QString, QString> evidenceReferenceAliases;

        bool operator==(const SemanticBaseline&) const = default;
        void describe(JsonMembers& json);
    };

    Format format;
    QUuid bundleID;
    QUuid sessionID;
    QString title;
    QString mode;
    QString objective;
    Authority authority;
    DispatchContract dispatch;
    std::vector<IntentEvidence> intentEvidence;
    RuntimeScope runtimeScope;
    std::vector<WorkflowStep> workflow;
    std::vector<CompletedExample> completedExamples;
    NextAction nextAction;
    std::vector<AcceptanceCriterion> acceptanceCriteria;
    std::vector<KnownUnknown> knownUnknowns;
    Readiness readiness;
    Provenance provenance;
    std::optional<SemanticBaseline> semanticBaseline;
    /// What the recording shows as a whole, kept for the next draft.
    std::optional<std::vector<SemanticTaskCompiler::Input::Evidence>> recordingContextEvidence;
    std::optional<std::vector<Marker>> markers;      ///< absent rather than empty
    std::optional<std::vector<Addition>> additions;  ///< absent rather than empty
    std::optional<RecordedOutcome> outcome;          ///< absent when nothing of it is known
    std::optional<UserAuthoredText> userAuthoredInstruction;
    std::optional<UserAuthoredText> userAuthoredWorkflow;

    /// The steps as the recording shows them, also when a draft took their place.
    const std::vector<WorkflowStep>& observedWorkflow() const;

    /// Texts are equal when they read the same, in whichever Unicode composition they were typed.
    bool operator==(const BundleTaskDocument& other) const;
    void describe(JsonMembers& json);
};
