#pragma once

#include "Core/Time/Date.h"

#include <QString>
#include <QUuid>

#include <optional>
#include <vector>

/// How far a recording is that has files and is no task yet.
enum class RecordingStage {
    gone,       ///< it has no files here: it is a task, lies in the trash, or never was
    beginning,  ///< without any record: its process ended before it was under way, or the record is lost
    running,    ///< being recorded, or it was when the last process ended
    waiting,    ///< for its name, or for its job
    preserved,  ///< its job has failed; it waits for another attempt
};

struct RecordingPlace {
    RecordingStage stage{};
    QString folder;  ///< with its files; empty when gone
};

/// Answers in which state a recording is and where its files are. The disk alone decides, so that the answer is the
/// same after a crash.
///
/// A recording begins in the folder of all captures. A file there says that it is running, another one that it waits;
/// when its job fails, its folder moves to the packaging recovery and back for the next attempt. Any thread may ask.
class RecordingPlaces {
  public:
    /// How long a recording whose job has failed waits for another attempt before it is removed.
    static constexpr std::chrono::days keptAfterFailure{7};

    /// The two folders, free of links. Each may be missing.
    RecordingPlaces(QString captures, QString packagingRecovery = {});

    const QString& captures() const { return captures_; }
    const QString& packagingRecovery() const { return packagingRecovery_; }

    /// Every recording that has files, in no special order.
    std::vector<QUuid> all() const;
    RecordingPlace find(const QUuid& id) const;
    /// When a preserved recording is removed; nothing for all others.
    std::optional<Date> keptUntil(const QUuid& id) const;

    /// Where the files of a recording are made, and where they are when it is preserved.
    QString captureFolder(const QUuid& id) const;
    QString preservedFolder(const QUuid& id) const;
    /// The folder around the latter, which a ZIP built from the recording shares with it.
    QString recoveryFolder(const QUuid& id) const;

    static QString runningMarker(const QString& folder);
    static QString waitingMarker(const QString& folder);

  private:
    QString captures_;
    QString packagingRecovery_;
};
