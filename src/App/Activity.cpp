#include "App/Activity.h"

bool Activity::isPreparing() const {
    return state_.recording == RecordingPhase::preparing || state_.recording == RecordingPhase::countingDown;
}

bool Activity::isPreparingOrPackaging() const {
    return (state_.recording != RecordingPhase::idle && !isRecording()) || isMutatingRecoveryEntries() ||
           state_.isInstallingUpdate;
}

bool Activity::canDeliverTasks() const {
    return !isTerminating() && !isPackaging() && !state_.isSavingRevision && !isMutatingRecoveryEntries() &&
           !state_.hasActiveJobs;
}

bool Activity::canMutateTaskLibraryStructure() const { return canDeliverTasks() && !isEditing(); }

bool Activity::canRestoreRecoveryEntry() const { return !isTerminating() && !needsTerminationPreparation(); }

bool Activity::needsTerminationPreparation() const {
    return state_.recording != RecordingPhase::idle || isPackaging() || isBackgroundWorking() ||
           state_.isSavingRevision || isMutatingRecoveryEntries();
}
