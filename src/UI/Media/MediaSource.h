#pragma once

#include "UI/Detail/TaskBundleDetailViewModel.h"

/// Where a picture or a sound recording comes from: a file, or an asset of a work bundle, which is taken out only when
/// somebody wants it. A value that QML hands on.
struct MediaSource {
    Q_GADGET

  public:
    static MediaSource file(const QString& path) { return {.path = path}; }
    /// Of the bundle that the page shows. Empty when there is no room for its files, which the page then tells.
    static MediaSource asset(TaskBundleDetailViewModel& viewModel, const QString& id);

    QString path;  ///< of the file; empty for an asset
    QString assetID;
    std::shared_ptr<const VantleBundleMaterializationSession> bundle;
    std::shared_ptr<const ScratchFolder> cache;  ///< where the asset's file goes

    bool isEmpty() const { return path.isEmpty() && !bundle; }

    /// These return the path of a file and block: they are for a background thread. They throw what a
    /// VantleBundleMaterializationSession throws.
    QString original(const StopCheck& check) const;
    /// At most this many pixels wide and high, when that is less than there are.
    QString picture(int maximumPixelSize, const StopCheck& check) const;

    bool operator==(const MediaSource&) const = default;
};
