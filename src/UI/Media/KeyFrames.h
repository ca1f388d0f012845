#pragma once

#include "UI/Detail/TaskBundleDetailViewModel.h"
#include "UI/Media/MediaSource.h"
#include "UI/RowList.h"

/// The card of one key-step screenshot.
struct KeyFrame {
    Q_GADGET
    Q_PROPERTY(QString id MEMBER id)
    Q_PROPERTY(MediaSource source MEMBER source)
    Q_PROPERTY(bool isRemoved MEMBER isRemoved)
    Q_PROPERTY(QString description READ description)

  public:
    QString id;
    int sequenceNumber = 0;  ///< among all of them, from 1 on
    std::optional<qint64> capturedAtMs;
    QString window;  ///< that was in front; empty when nobody knows
    MediaSource source;
    bool isRemoved = false;  ///< from the next revision

    QString description() const;

    bool operator==(const KeyFrame&) const = default;
};

/// The screenshots that tell the steps of a task, of which long recordings show a few until the user wants them all.
/// The user can leave some out of the next revision. Whoever does so sees them all from then on: what shall not be
/// seen mostly stands in the neighbours too.
class KeyFrames : public RowList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TaskBundleDetailViewModel* viewModel MEMBER viewModel_ WRITE setViewModel REQUIRED)
    Q_PROPERTY(bool showsAllKeyFrames MEMBER showsAllKeyFrames_ WRITE setShowsAllKeyFrames NOTIFY changed)
    /// Whether there are more than are shown at first
    Q_PROPERTY(bool hasMore READ hasMore NOTIFY changed)
    Q_PROPERTY(bool canRemoveScreenshots READ canRemoveScreenshots NOTIFY changed)
    Q_PROPERTY(QString keyFrameSummaryText READ keyFrameSummaryText NOTIFY changed)
    /// The one that the user took out last; empty when there is nothing to undo
    Q_PROPERTY(QString lastRemovedScreenshotID MEMBER lastRemovedScreenshotID_ NOTIFY changed)
    /// How many others were taken in the window of that one and stay; empty without any
    Q_PROPERTY(QString othersInWindow READ othersInWindow NOTIFY changed)

  public:
    static constexpr std::size_t representativeKeyFrameLimit = 6;

    using Items = std::vector<VantleBundleMediaItem>;
    /// In the order in which an agent gets them. Those that the user takes out stay in the list.
    static Items allKeyFrames(const VantleBundleInspection& inspection);
    /// A few of them from the first to the last, at equal distances.
    static Items representatives(const Items& all);
    static QString summary(std::size_t all, std::size_t shown);

    void setViewModel(TaskBundleDetailViewModel* viewModel);
    void setShowsAllKeyFrames(bool showsAll);
    bool hasMore() const { return all_.size() > representativeKeyFrameLimit; }
    bool canRemoveScreenshots() const;
    QString keyFrameSummaryText() const;
    QString othersInWindow() const;

    /// The place of a key frame in the list, which then shows it.
    Q_INVOKABLE int placeOf(const QString& assetID);
    /// How many of the first ones in the list will be gone from the next revision.
    Q_INVOKABLE int removedAmong(int first) const;
    Q_INVOKABLE void markScreenshotRemoved(const QString& assetID);
    Q_INVOKABLE void restoreScreenshot(const QString& assetID);

  Q_SIGNALS:
    void changed();

  private:
    void read();
    void refresh();

    TaskBundleDetailViewModel* viewModel_ = nullptr;
    Items all_;
    bool showsAllKeyFrames_ = false;
    QString lastRemovedScreenshotID_;
};
