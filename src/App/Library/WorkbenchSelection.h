#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"

#include <QQmlEngine>
#include <QSet>

#include <set>

/// A recording while it becomes a work bundle.
struct InitialWorkBundlePreview {
    QUuid id;  ///< of the recording and of its background job
    QString title;
    Date startedAt;
    qint64 durationMs = 0;
    std::vector<CapturedAsset> assets;  ///< in the order in which they were captured

    static InitialWorkBundlePreview of(const CaptureSessionResult& capture, const QString& title);
};

/// What the user looks at in the workbench: tasks of the library, or the recording that becomes one. For the interface
/// thread.
class WorkbenchSelection : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    /// The task that the user looks at; null when it is none, several, or a recording.
    Q_PROPERTY(QUuid shownTaskID READ shownTaskID NOTIFY changed)
    Q_PROPERTY(bool isShowingTask READ isShowingTask NOTIFY changed)

  public:
    QUuid shownTaskID() const;
    bool isShowingTask() const { return !shownTaskID().isNull(); }

    /// They stay selected behind a recording that is shown.
    const QSet<QUuid>& selectedTaskIDs() const { return selectedTaskIDs_; }
    /// Those that the user sees selected: none while a recording is shown.
    QSet<QUuid> shownTaskIDs() const;
    /// The only selected task; nothing when none or several are selected.
    std::optional<QUuid> selectedTaskID() const;

    /// What the user chooses, by whatever way. False when what is shown can't be left: then nothing changes.
    bool choose(const QSet<QUuid>& taskIDs);
    Q_INVOKABLE bool chooseOnly(const QUuid& taskID) { return choose({taskID}); }
    /// Whether the user may turn to something else now. Says why not.
    /// `leave` is done once the user may.
    bool canLeaveCurrentDetail(std::function<void()> leave) const { return !mayLeave_ || mayLeave_(std::move(leave)); }
    /// For whoever has something that would be lost. Asked for the user only, and tells the user the reason itself.
    void askBeforeLeaving(std::function<bool(std::function<void()> leave)> mayLeave) {
        mayLeave_ = std::move(mayLeave);
    }

    /// What the application shows by itself. Both leave the preview.
    void select(const QSet<QUuid>& taskIDs);
    void selectOnly(const QUuid& taskID) { select({taskID}); }
    /// These have left the library. A recording that is shown stays.
    void forget(const std::set<QUuid>& taskIDs);

    const std::optional<InitialWorkBundlePreview>& packagingPreview() const { return packagingPreview_; }
    bool shouldShowPackagingPreview() const { return shouldShowPackagingPreview_; }
    void showPackagingPreview(const InitialWorkBundlePreview& preview);
    bool isShowingPackagingPreview(const QUuid& id) const;
    /// The recording has become a task, or it failed. Another one's preview stays.
    void closePackagingPreview(const QUuid& id);

  Q_SIGNALS:
    void changed();
    /// The user has chosen once more what is shown already.
    void chosenAgain();

  private:
    std::function<bool(std::function<void()>)> mayLeave_;
    int lastChoice_ = 0;
    QSet<QUuid> selectedTaskIDs_;
    std::optional<InitialWorkBundlePreview> packagingPreview_;
    bool shouldShowPackagingPreview_ = false;
};
