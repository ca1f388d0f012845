#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"

/// What a recording that waits for the user has lost on the disk since it ended. It goes on with the rest, as a partial
/// one that gives the loss among its failure reasons.
namespace RecordingLosses {

/// The reason for one file that is gone.
QString file(const CapturedAsset& asset);
/// The reason when the record of the recording was damaged.
QString record();

/// Tells the user; empty when nothing is lost.
QString message(const CaptureSessionResult& recording);

/// Whether it broke off before anything was saved of it: no picture or other file, and not a byte of sound. No task can
/// come of it.
bool leftNothing(const CaptureSessionResult& recording);

/// A recording of which only the files are left: with its narration and its pictures, at the times when they were
/// written.
CaptureSessionResult withoutRecord(const QUuid& id, const QString& folder, const QString& speechLocale);

/// Whether the files of a recording without any record are more than those of one that had only begun: pictures, or
/// sound of more than a moment.
bool isWorthKeeping(const QString& folder);

}  // namespace RecordingLosses
