#pragma once

#include "App/Activity.h"
#include "Core/Async/AsyncScope.h"

#include <QObject>
#include <QUuid>

#include <set>

class AppModel;

/// Has a screen reader say what others see happening: a recording ends, a task is ready, a message waits in a window
/// that has not got the keyboard. What the user does in our windows these tell by themselves. For the interface thread.
class SpokenNews final : public QObject {
  public:
    explicit SpokenNews(AppModel& model);

  private:
    void followRecording();
    void tellHowToEnd() const;
    void followJobs();
    Async<> tellResult(QString title, QUuid taskID);
    void followNotices();

    AppModel& model_;
    RecordingPhase phase_{};
    std::set<QUuid> activeJobs_;
    QUuid notice_;
    AsyncScope looks_;  ///< at what became of the recordings
};
