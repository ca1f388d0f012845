#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"
#include "Bundle/TaskRecordingNaming.h"

#include <QVariant>

/// What the user hears in a work bundle, and under which names.
namespace RecordingNames {

/// The recordings whose sound is in the bundle: those made with the task first, each group by time.
std::vector<VantleBundleMediaItem> sourceAudioItems(const VantleBundleInspection& inspection);

/// The paths that the recordings of the bundle, and those that the draft adds, have in the next revision; by the ids of
/// assets and supplements. The names follow the title, in the language of the recording. `draft` may be null.
TaskRecordingNaming::Paths recordingDisplayPaths(const VantleBundleInspection& inspection,
                                                 const VantleBundleDraft* draft, const QString& taskTitle);

/// For a row: undefined when nobody knows what is said, since the user may delete all words and write others.
QVariant wordsOf(const std::optional<SpokenText>& text);

/// The file name at the end of such a path, or of `otherPath` for what is no recording.
QString displayName(const TaskRecordingNaming::Paths& paths, const QString& id, const QString& otherPath);

}  // namespace RecordingNames
