#include "App/EditsFirst.h"

#include "Core/Async/NextSignal.h"

bool EditsFirst::holdBack(const QString& message, std::function<void()> afterwards) {
    if (!activity_.isEditing()) return false;
    if (activity_.state().isSavingEdits) {
        waiting_.start(goOnAfterSave(message, std::move(afterwards)));
    } else {
        notices_.askToFinishEdits(message, std::move(afterwards));
    }
    return true;
}

Async<> EditsFirst::goOnAfterSave(QString message, std::function<void()> afterwards) {
    while (activity_.isEditing() && activity_.state().isSavingEdits) co_await nextSignal(activity_, &Activity::changed);
    // It may have failed, or the user has gone on writing.
    if (!holdBack(message, afterwards)) afterwards();
}
