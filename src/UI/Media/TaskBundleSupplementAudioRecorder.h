#pragma once

#include "Capture/Audio/MicrophoneRecording.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

#include <QTimer>

/// Records a spoken note and adds it to the next revision of the work bundle, one at a time.
///
/// A note is never lost: it ends and goes into the draft when the user saves or the page is out of sight, and what the
/// end of this object or of the process interrupts is offered with the other changes. For the interface thread.
class TaskBundleSupplementAudioRecorder : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ WRITE setViewModel REQUIRED)
    Q_PROPERTY(bool isRecording READ isRecording NOTIFY changed)
    /// The sound is being put in order and can't be stopped again
    Q_PROPERTY(bool isFinishing READ isFinishing NOTIFY changed)
    /// How long the take is by now, such as "0:07"
    Q_PROPERTY(QString elapsed READ elapsed NOTIFY changed)
    Q_PROPERTY(QString errorMessage MEMBER errorMessage_ NOTIFY changed)

  public:
    explicit TaskBundleSupplementAudioRecorder(QObject* parent = nullptr)
        : TaskBundleSupplementAudioRecorder(Microphone::openDefault, parent) {}
    explicit TaskBundleSupplementAudioRecorder(OpenMicrophone openMicrophone, QObject* parent = nullptr);
    ~TaskBundleSupplementAudioRecorder() override;

    void setViewModel(TaskBundleDetailViewModel* viewModel);

    /// Does nothing while there is an obstacle, or a note is being recorded.
    Q_INVOKABLE void startRecording();
    /// Adds the note to the draft, unless it is too short to say anything.
    Q_INVOKABLE void stopRecording();
    /// Throws it away.
    Q_INVOKABLE void cancelRecording();

    bool isRecording() const { return phase_ == Phase::recording || phase_ == Phase::finishing; }
    QString elapsed() const { return AppText::formatDuration(elapsedMilliseconds_); }
    bool isFinishing() const { return phase_ == Phase::finishing; }

    static constexpr std::chrono::milliseconds shortestTake{200};

  Q_SIGNALS:
    void changed();

  private:
    enum class Phase { idle, starting, recording, finishing };
    struct Note {
        QString path;  ///< empty when there is none
        std::optional<qint64> durationMs;
        bool isUnfinished = false;
    };

    void setPhase(Phase phase);
    Async<> record();
    QString whyNotBegun(const std::exception_ptr& error) const;
    /// With what the user is told when the note is in the draft.
    Async<> finish(QString message);
    void showElapsed();
    /// The disk takes no more: what it has taken is the note.
    void endUnwritten(const std::exception_ptr& reason);
    void drop(const QString& errorMessage = {});
    void end(const Note& note, const QString& errorMessage);

    const OpenMicrophone openMicrophone_;
    TaskBundleDetailViewModel* viewModel_ = nullptr;
    Phase phase_ = Phase::idle;
    QString errorMessage_;
    QString writingFailure_;  ///< why the last words are not in the file; empty when they are
    qint64 elapsedMilliseconds_ = 0;
    QTimer elapsedUpdates_;

    QString path_;
    std::shared_ptr<MicrophoneRecording> recording_;
    std::chrono::steady_clock::time_point beginning_;
    AsyncScope work_;
};
