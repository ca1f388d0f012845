#include "App/Library/WorkbenchSelection.h"

#include <algorithm>

InitialWorkBundlePreview InitialWorkBundlePreview::of(const CaptureSessionResult& capture, const QString& title) {
    return {.id = capture.descriptor.id,
            .title = title,
            .startedAt = capture.descriptor.startedAt,
            .durationMs = std::max<qint64>(0, capture.descriptor.durationMilliseconds().value_or(0)),
            .assets = capture.assets};
}

std::optional<QUuid> WorkbenchSelection::selectedTaskID() const {
    return selectedTaskIDs_.size() == 1 ? std::optional(*selectedTaskIDs_.begin()) : std::nullopt;
}

QUuid WorkbenchSelection::shownTaskID() const {
    return shouldShowPackagingPreview_ ? QUuid() : selectedTaskID().value_or(QUuid());
}

QSet<QUuid> WorkbenchSelection::shownTaskIDs() const {
    return shouldShowPackagingPreview_ ? QSet<QUuid>() : selectedTaskIDs_;
}

bool WorkbenchSelection::choose(const QSet<QUuid>& taskIDs) {
    // It may have to wait, and the user chooses something else meanwhile.
    const auto leave = [this, taskIDs, choice = ++lastChoice_] {
        if (choice == lastChoice_) select(taskIDs);
    };
    if (taskIDs != selectedTaskIDs_ && !canLeaveCurrentDetail(leave)) return false;
    if (taskIDs == selectedTaskIDs_ && !shouldShowPackagingPreview_) Q_EMIT chosenAgain();
    select(taskIDs);
    return true;
}

void WorkbenchSelection::select(const QSet<QUuid>& taskIDs) {
    if (taskIDs == selectedTaskIDs_ && !shouldShowPackagingPreview_) return;
    selectedTaskIDs_ = taskIDs;
    shouldShowPackagingPreview_ = false;
    Q_EMIT changed();
}

void WorkbenchSelection::forget(const std::set<QUuid>& taskIDs) {
    if (selectedTaskIDs_.removeIf([&](const QUuid& id) { return taskIDs.contains(id); }) > 0) Q_EMIT changed();
}

void WorkbenchSelection::showPackagingPreview(const InitialWorkBundlePreview& preview) {
    packagingPreview_ = preview;
    shouldShowPackagingPreview_ = true;
    Q_EMIT changed();
}

bool WorkbenchSelection::isShowingPackagingPreview(const QUuid& id) const {
    return shouldShowPackagingPreview_ && packagingPreview_ && packagingPreview_->id == id;
}

void WorkbenchSelection::closePackagingPreview(const QUuid& id) {
    if (!packagingPreview_ || packagingPreview_->id != id) return;
    packagingPreview_.reset();
    shouldShowPackagingPreview_ = false;
    Q_EMIT changed();
}
