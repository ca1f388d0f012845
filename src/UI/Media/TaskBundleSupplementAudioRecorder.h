#pragma once

#include "Capture/Audio/MicrophoneRecording.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Detail/TaskBundleDetailViewModel.h"

#include <QTimer>

/// Records a spoken note and adds it to the next revision of the work bundle. One at a time; it goes when this object
/// does. For the interface thread.
class TaskBundleSupplementAudioRecorder : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ REQUIRED)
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
    ~TaskBundleSupplementAudioRecorder() override { cancelRecording(); }

    /// Throws a running take away.
    Q_INVOKABLE void startRecording();
    /// Adds the take to the draft, unless it is too short to say anything.
    Q_INVOKABLE void stopRecording();
    Q_INVOKABLE void cancelRecording();

    bool isRecording() const { return phase_ == Phase::recording || phase_ == Phase::finishing; }
    QString elapsed() const { return AppText::formatDuration(elapsedMilliseconds_); }
    bool isFinishing() const { return phase_ == Phase::finishing; }

    static constexpr std::chrono::milliseconds shortestTake{200};

  Q_SIGNALS:
    void changed();

  private:
    enum class Phase { idle, starting, recording, finishing };

    Async<> record();
    Async<> finish();
    void showElapsed();
    void importRecordedAudio();
    void removeFile() const;
    void end(const QString& errorMessage = {});

    const OpenMicrophone openMicrophone_;
    TaskBundleDetailViewModel* viewModel_ = nullptr;
    Phase phase_ = Phase::idle;
    QString errorMessage_;
    qint64 elapsedMilliseconds_ = 0;
    QTimer elapsedUpdates_;

    std::shared_ptr<const ScratchFolder> folder_;  ///< holds the file
    QString path_;
    std::shared_ptr<MicrophoneRecording> recording_;
    std::chrono::steady_clock::time_point beginning_;
    AsyncScope work_;
};
