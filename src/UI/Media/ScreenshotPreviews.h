#pragma once

#include "UI/Media/MediaSource.h"

/// One of the screenshots through which the viewer goes.
struct TaskBundleScreenshotPreviewCandidate {
    QString navigationID;  ///< tells it from all others on the page
    QString title;
    std::optional<qint64> capturedAtMilliseconds;
    MediaSource source;
    bool isFromUser = false;  ///< a file that may be gone or changed
    QString id = {};          ///< of a key frame or a recorded picture
};

/// The screenshot that is shown at full size, and the way from one to the next.
///
/// The first one is shown when its file is there; while the next one is fetched, the last one stays. Results that come
/// too late are dropped. For the interface thread.
class ScreenshotPreviews : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    /// Of the screenshot that is shown, as the page knows it: the key frame's asset, or its place among the recorded
    /// ones
    Q_PROPERTY(QString shownID READ shownID NOTIFY changed)
    Q_PROPERTY(MediaSource image READ image NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString position READ position NOTIFY changed)
    /// Empty when it is not known
    Q_PROPERTY(QString captureTime READ captureTime NOTIFY changed)
    Q_PROPERTY(bool isNavigating READ isNavigating NOTIFY changed)
    Q_PROPERTY(bool canShowPrevious READ canShowPrevious NOTIFY changed)
    Q_PROPERTY(bool canShowNext READ canShowNext NOTIFY changed)

  public:
    using Candidates = std::vector<TaskBundleScreenshotPreviewCandidate>;
    /// The key frames of the page's bundle, also those that the user takes out, and then what the draft adds.
    static Candidates makePreviewCandidates(TaskBundleDetailViewModel& viewModel);

    /// Both do nothing when there is no such screenshot.
    Q_INVOKABLE void openKeyFrame(TaskBundleDetailViewModel* viewModel, const QString& assetID);
    Q_INVOKABLE void openSupplement(TaskBundleDetailViewModel* viewModel, const QString& id);
    /// One of the pictures that a recording has left; each has a `source` and perhaps a `capturedAt`.
    Q_INVOKABLE void openRecorded(const QVariantList& pictures, int index);
    Q_INVOKABLE void navigatePreview(int offset);
    Q_INVOKABLE void closePreview();

    bool isOpen() const { return shown_.has_value(); }
    QString shownID() const;
    MediaSource image() const { return MediaSource::file(shown_ ? shown_->path : QString()); }
    QString title() const { return shown_ ? candidates_[shown_->index].title : QString(); }
    QString position() const;
    QString captureTime() const;
    bool isNavigating() const { return isNavigating_; }
    bool canShowPrevious() const { return canShow(-1); }
    bool canShowNext() const { return canShow(1); }

  Q_SIGNALS:
    void changed();
    /// For the user; the page tells it.
    void failed(const QString& message);

  private:
    struct Shown {
        std::size_t index = 0;
        QString path;
    };

    void open(Candidates candidates, const QString& navigationID, const QString& failure);
    void start(std::size_t index, const QString& failure);
    Async<> show(std::size_t index, QString failure);
    bool canShow(int offset) const;

    Candidates candidates_;  ///< as they were when the viewer was opened
    std::optional<Shown> shown_;
    bool isNavigating_ = false;
    AsyncScope work_;
};
