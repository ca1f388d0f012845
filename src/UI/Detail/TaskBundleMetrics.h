#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"

/// One number that sums up what a work bundle will hold once the draft is saved.
struct TaskBundleMetric {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(QString detail MEMBER detail)
    Q_PROPERTY(QString symbol MEMBER symbol)

  public:
    /// Screenshots, sound, length and size. `draft` may be null.
    static std::vector<TaskBundleMetric> of(const VantleBundleInspection& bundle, const VantleBundleDraft* draft);
    /// `draft` may be null here, too.
    static qint64 effectiveScreenshotCount(const VantleBundleInspection& bundle, const VantleBundleDraft* draft);

    QString title;
    QString value;
    QString detail;  ///< may be empty
    QString symbol;

    bool operator==(const TaskBundleMetric&) const = default;
};
