#include "App/Activity.h"
#include "App/UpdateNotices.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using State = Activity::State;

TEST(UpdateNoticesTest, NamesWhatAnUpdateWouldInterrupt) {
    const std::vector<std::pair<State, QString>> cases{
        {{}, {}},
        {{.trash = TrashPhase::loading}, {}},
        {{.recording = RecordingPhase::preparing}, u"Finish the recording before"_s},
        {{.recording = RecordingPhase::countingDown}, u"Finish the recording before"_s},
        {{.recording = RecordingPhase::recording}, u"Finish the recording before"_s},
        {{.recording = RecordingPhase::finishing}, u"Finish or safely pause"_s},
        {{.recording = RecordingPhase::naming}, u"Finish or safely pause"_s},
        {{.processing = ProcessingPhase::transcribing}, u"Finish or safely pause"_s},
        {{.hasActiveJobs = true}, u"Finish or safely pause"_s},
        {{.isSavingRevision = true}, u"Save or discard"_s},
        {{.isEditing = true}, u"Save or discard"_s},
        {{.trash = TrashPhase::changing}, u"Wait for the recovery"_s},
    };
    Activity activity;
    for (std::size_t i = 0; const auto& [state, reason] : cases) {
        activity.set(&State::recording, state.recording);
        activity.set(&State::processing, state.processing);
        activity.set(&State::hasActiveJobs, state.hasActiveJobs);
        activity.set(&State::trash, state.trash);
        activity.set(&State::isSavingRevision, state.isSavingRevision);
        activity.set(&State::isEditing, state.isEditing);
        const QString found = updateBlockingReason(activity);
        EXPECT_TRUE(found.startsWith(reason) && found.isEmpty() == reason.isEmpty())
            << "case " << i << ": " << found.toStdString();
        ++i;
    }
}
