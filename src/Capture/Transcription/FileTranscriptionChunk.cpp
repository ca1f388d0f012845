#include "Capture/Transcription/FileTranscriptionChunk.h"

#include "Core/Json/JsonRecord.h"

#include <algorithm>

std::vector<FileTranscriptionChunk> FileTranscriptionChunk::plan(qint64 durationMs,
                                                                 const FileTranscriptionConfiguration& configuration) {
    const qint64 core = configuration.coreDurationMs;
    const qint64 context = configuration.contextDurationMs;
    const qint64 end = std::min(durationMs, configuration.maximumDurationMs);
    std::vector<FileTranscriptionChunk> chunks;
    if (core <= 0) return chunks;
    for (qint64 start = 0; start < end; start += core) {
        chunks.push_back({
            .index = std::ssize(chunks),
            .coreStartMs = start,
            .coreEndMs = std::min(start + core, end),
            .windowStartMs = std::max<qint64>(start - context, 0),
            .windowEndMs = std::min(start + core + context, end),
        });
    }
    return chunks;
}

void FileTranscriptionChunk::describe(JsonMembers& json) {
    json.member("index", index);
    json.member("coreStartMs", coreStartMs);
    json.member("coreEndMs", coreEndMs);
    json.member("windowStartMs", windowStartMs);
    json.member("windowEndMs", windowEndMs);
}

void FileTranscriptionChunkResult::describe(JsonMembers& json) {
    json.member("chunk", chunk);
    json.member("tokens", tokens);
}
