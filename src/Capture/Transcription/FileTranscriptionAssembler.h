#pragma once

#include "Capture/Transcription/FileTranscriptionChunk.h"
#include "Core/Models/Transcription/FileTranscription.h"

/// Makes one transcript of the windows of a recording. What two neighbours both heard at their seam appears once.
///
/// The same results always give the same segments, identifiers included.
namespace FileTranscriptionAssembler {

/// The segments in the order of time, on the time line of the session. The results may come in any order.
std::vector<TranscriptSegment> segments(std::vector<FileTranscriptionChunkResult> results,
                                        const FileTranscriptionRequest& request, const QString& engineIdentifier);

/// An identifier that follows from a text.
QUuid stableID(const QString& key);

}  // namespace FileTranscriptionAssembler
