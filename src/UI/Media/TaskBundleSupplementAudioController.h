#pragma once

#include "UI/Media/MediaSource.h"

#include <QFile>

class QAudioOutput;
class QMediaPlayer;

/// Plays one recording, which is fetched when the user wants to hear it for the first time. Several may play at once.
/// For the interface thread.
class TaskBundleSupplementAudioController : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaSource source MEMBER source_ NOTIFY changed)
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY changed)
    Q_PROPERTY(bool isLoading MEMBER isLoading_ NOTIFY changed)
    /// -1 as long as it is not known
    Q_PROPERTY(qint64 durationMilliseconds MEMBER durationMilliseconds_ NOTIFY changed)
    /// The same as people read it; empty when it is not known
    Q_PROPERTY(QString duration READ duration NOTIFY changed)
    Q_PROPERTY(QString errorMessage MEMBER errorMessage_ NOTIFY changed)

  public:
    explicit TaskBundleSupplementAudioController(QObject* parent = nullptr);
    ~TaskBundleSupplementAudioController() override;

    /// Fetches the recording and finds out how long it is.
    Q_INVOKABLE void prepare();
    /// Goes on where it was paused; from the beginning when it has ended.
    Q_INVOKABLE void togglePlayback();
    /// Keeps the place. What is still being fetched will not start playing.
    Q_INVOKABLE void stop();

    QString duration() const;
    bool isPlaying() const;

  Q_SIGNALS:
    void changed();

  private:
    void load(bool playsThen);
    Async<> open(bool playsThen);
    void insertRecording();

    MediaSource source_;
    bool isLoading_ = false;
    qint64 durationMilliseconds_ = -1;
    QString errorMessage_;
    QFile recording_;
    std::unique_ptr<QAudioOutput> output_;
    std::unique_ptr<QMediaPlayer> player_;  ///< null until there is something to play
    AsyncScope work_;
};
