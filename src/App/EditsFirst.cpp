#include "App/EditsFirst.h"

#include "Core/Async/NextSignal.h"

bool EditsFirst::holdBack(const QString& message, std::function<void()> afterwards) {
    return holdBack(message, std::move(afterwards), true);
}

bool EditsFirst::holdBack(const QString& message, std::function<void()> afterwards, bool isCalledNow) {
    const bool isBeingSaved = activity_.isEditing() && activity_.state().isSavingEdits;
    if (isBeingSaved || !wishes_.empty()) {
        wishes_.push_back({message, std::move(afterwards)});
        if (!waiting_.isBusy()) waiting_.start(goOnAfterSave());
        return true;
    }
    if (activity_.isEditing()) notices_.askToFinishEdits(message, std::move(afterwards), isCalledNow);
    return activity_.isEditing();
}

Async<> EditsFirst::goOnAfterSave() {
    while (!wishes_.empty()) {
        while (activity_.isEditing() && activity_.state().isSavingEdits)
            co_await nextSignal(activity_, &Activity::changed);
        for (const auto& [message, afterwards] : std::exchange(wishes_, {})) {
            // The save may have failed, or the user has gone on writing.
            if (!holdBack(message, afterwards, false)) afterwards();
        }
    }
}
