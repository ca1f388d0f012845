#pragma once

#include <QQmlEngine>

/// From the wish to record to the name of the new task; only one recording is on this way at a time.
enum class RecordingPhase {
    idle,
    preparing,
    countingDown,
    recording,
    finishing,  ///< the collectors hand over what they have
    naming,     ///< the recording is safe and waits for its name
};

/// How far the recording is that becomes a work bundle.
enum class ProcessingPhase { idle, transcribing, packaging };

enum class TrashPhase {
    idle,
    loading,  ///< being listed, which happens every minute: no control may go out for a moment because of it
    changing,
};

/// What the application is busy with. Each flow says here what it does, and asks here whether it may begin. Lives as
/// long as the application, on the interface thread.
class Activity : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(bool isRecording READ isRecording NOTIFY changed)
    Q_PROPERTY(bool isPreparing READ isPreparing NOTIFY changed)
    Q_PROPERTY(bool isFinishing READ isFinishing NOTIFY changed)
    Q_PROPERTY(bool isAwaitingTaskName READ isAwaitingTaskName NOTIFY changed)
    Q_PROPERTY(bool isPackaging READ isPackaging NOTIFY changed)
    Q_PROPERTY(bool isBackgroundWorking READ isBackgroundWorking NOTIFY changed)
    Q_PROPERTY(bool isTerminating READ isTerminating NOTIFY changed)
    Q_PROPERTY(bool isPreparingOrPackaging READ isPreparingOrPackaging NOTIFY changed)
    Q_PROPERTY(bool canDeliverTasks READ canDeliverTasks NOTIFY changed)
    Q_PROPERTY(bool canMutateTaskLibraryStructure READ canMutateTaskLibraryStructure NOTIFY changed)
    Q_PROPERTY(bool isMutatingRecoveryEntries READ isMutatingRecoveryEntries NOTIFY changed)
    Q_PROPERTY(bool canRestoreRecoveryEntry READ canRestoreRecoveryEntry NOTIFY changed)

  public:
    struct State {
        RecordingPhase recording{};
        ProcessingPhase processing{};
        bool isBackgroundWorking = false;  ///< the worker has a job in hand
        bool hasActiveJobs = false;        ///< in hand or queued
        TrashPhase trash{};
        bool isSavingRevision = false;
        bool isEditing = false;                        ///< the page of a task has what would be lost with it
        QString readOnlyReason;                        ///< why the task that is shown can't be changed
        bool isSavingEdits = false;                    ///< and in a moment that will be saved
        bool isCapturingSupplementScreenshot = false;  ///< all our windows are off the screen for it
        bool isInstallingUpdate = false;               ///< the program's own files are being replaced
        bool isTerminating = false;                    ///< the user wants to quit: nothing new begins

        bool operator==(const State&) const = default;
    };

    const State& state() const { return state_; }

    /// activity.set(&Activity::State::trash, TrashPhase::loading);
    template <typename T>
    void set(T State::* member, std::type_identity_t<T> value) {
        if (state_.*member == value) return;
        state_.*member = value;
        Q_EMIT changed();
    }

    bool isRecording() const { return state_.recording == RecordingPhase::recording; }
    bool isPreparing() const;
    bool isFinishing() const { return state_.recording == RecordingPhase::finishing; }
    bool isAwaitingTaskName() const { return state_.recording == RecordingPhase::naming; }
    bool isPackaging() const { return isFinishing() || state_.processing != ProcessingPhase::idle; }
    bool isBackgroundWorking() const { return state_.isBackgroundWorking; }
    bool isTerminating() const { return state_.isTerminating; }
    /// Nothing may take the place of the task that is shown, except at the user's word.
    bool isEditing() const { return state_.isEditing; }

    /// Too busy for a new recording. Packaging in the background does not count.
    bool isPreparingOrPackaging() const;
    /// Whether tasks may be handed to an agent.
    bool canDeliverTasks() const;
    /// For a moment, tasks come or go.
    bool isChangingLibrary() const { return state_.isSavingRevision || state_.trash != TrashPhase::idle; }
    /// Whether tasks may be pinned, moved, renamed and deleted.
    bool canMutateTaskLibraryStructure() const;
    bool isMutatingRecoveryEntries() const { return state_.trash == TrashPhase::changing; }
    bool canRestoreRecoveryEntry() const;
    /// True when quitting at once would lose something.
    bool needsTerminationPreparation() const;

  Q_SIGNALS:
    void changed();

  private:
    State state_;
};
