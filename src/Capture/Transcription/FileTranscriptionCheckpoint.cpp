#include "Capture/Transcription/FileTranscriptionCheckpoint.h"

#include "Capture/Transcription/FileTranscriptionAssembler.h"
#include "Core/Files/FileError.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/Saturating.h"
#include "Core/Text/Utf8.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>
#include <set>

namespace {

InputFile open(const QString& path) {
    try {
        return path;
    } catch (const FileError&) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::invalidInput);
    }
}

}  // namespace

FileTranscriptionInputIdentity FileTranscriptionInputIdentity::read(const QString& path, const StopCheck& check) {
    const InputFile file = open(path);
    const FileTranscriptionInputIdentity identity{.byteCount = file.size(),
                                                  .sha256 = VantleFileHash::hexDigest(file, check)};
    if (file.size() == 0 || !file.isUnchanged()) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::invalidInput);
    }
    return identity;
}

void FileTranscriptionInputIdentity::describe(JsonMembers& json) {
    json.member("byteCount", byteCount);
    json.member("sha256", sha256);
}

using enum FileTranscriptionError::Kind;

namespace {

constexpr qint64 largestFile = 16 * 1024 * 1024;

/// An unsafe or oversized file in the place of a checkpoint is a matter of its own; all else is passed on.
template <std::invocable Access>
auto accessing(Access access) {
    try {
        return access();
    } catch (const FileError& error) {
        using enum FileError::Kind;
        if (error.kind() == unsafe || error.kind() == tooLarge) throw FileTranscriptionError(invalidCheckpoint);
        throw;
    }
}

bool isValid(const FileTranscriptionToken& token, const FileTranscriptionChunk& chunk) {
    return token.startMs >= 0 && token.startMs <= token.endMs && token.endMs <= chunk.windowDurationMs() &&
           token.segmentIndex >= 0 && Text::fromUtf8(token.utf8);
}

void makeValid(FileTranscriptionToken& token, const FileTranscriptionChunk& chunk) {
    token.startMs = std::clamp<qint64>(token.startMs, 0, chunk.windowDurationMs());
    token.endMs = std::clamp(token.endMs, token.startMs, chunk.windowDurationMs());
    token.segmentIndex = std::max<qint64>(token.segmentIndex, 0);
    if (!Text::fromUtf8(token.utf8)) token.utf8 = Text::fromRepairedUtf8(token.utf8).toUtf8();
    if (token.confidence && !std::isfinite(*token.confidence)) token.confidence.reset();  // JSON has no such numbers
}

}  // namespace

QString FileTranscriptionCheckpoint::filename(const QString& modelSHA256) {
    return QStringLiteral(".transcription-checkpoint-v1-%1.json")
        .arg(VantleFileHash::hexDigest(QByteArrayView(modelSHA256.toUtf8())));
}

FileTranscriptionCheckpoint FileTranscriptionCheckpoint::begin(const FileTranscriptionRequest& request,
                                                               const QString& modelSHA256,
                                                               const FileTranscriptionConfiguration& configuration,
                                                               qint64 durationMs, const StopCheck& check) {
    return {
        .sessionID = request.sessionID,
        .input = FileTranscriptionInputIdentity::read(request.audioPath, check),
        .modelSHA256 = modelSHA256,
        .localeIdentifier = request.localeIdentifier,
        .audioStartOffsetMs = request.audioStartOffsetMs,
        .configuration = configuration,
        .durationMs = durationMs,
    };
}

std::optional<FileTranscriptionCheckpoint> FileTranscriptionCheckpoint::load(const QString& path) {
    if (!QFileInfo::exists(path)) return std::nullopt;
    const QByteArray content = accessing([&] { return InputFile(path).readAll(largestFile); });
    const auto checkpoint = fromJson<FileTranscriptionCheckpoint>(content);
    if (checkpoint.schemaVersion != 1) throw FileTranscriptionError(invalidCheckpoint);
    return checkpoint;
}

void FileTranscriptionCheckpoint::save(const QString& path) const {
    accessing([&] { Files::write(path, writeJson(toJson(*this))); });
}

void FileTranscriptionCheckpoint::validate(const FileTranscriptionCheckpoint& begun) const {
    const bool isSameTask = sessionID == begun.sessionID && input == begun.input && modelSHA256 == begun.modelSHA256 &&
                            configuration == begun.configuration && localeIdentifier == begun.localeIdentifier &&
                            audioStartOffsetMs == begun.audioStartOffsetMs && durationMs == begun.durationMs;
    if (!isSameTask) throw FileTranscriptionError(checkpointMismatch);

    const auto plan = FileTranscriptionChunk::plan(durationMs, configuration);
    std::set<qint64> indices;
    for (const FileTranscriptionChunkResult& result : completed) {
        const bool isPlannedOnce =
            std::ranges::find(plan, result.chunk) != plan.end() && indices.insert(result.chunk.index).second;
        const auto fits = [&](const FileTranscriptionToken& token) { return isValid(token, result.chunk); };
        if (!isPlannedOnce || !std::ranges::all_of(result.tokens, fits))
            throw FileTranscriptionError(checkpointMismatch);
    }
}

bool FileTranscriptionCheckpoint::isOutdated(const FileTranscriptionCheckpoint& begun) const {
    return sessionID == begun.sessionID && input == begun.input &&
           configuration.pipelineRevision != begun.configuration.pipelineRevision;
}

bool FileTranscriptionCheckpoint::isCompleted(const FileTranscriptionChunk& chunk) const {
    return std::ranges::any_of(completed, [&](const auto& result) { return result.chunk.index == chunk.index; });
}

void FileTranscriptionCheckpoint::complete(const FileTranscriptionChunk& chunk,
                                           std::vector<FileTranscriptionToken> tokens) {
    for (FileTranscriptionToken& token : tokens) makeValid(token, chunk);
    completed.push_back({chunk, std::move(tokens)});
}

FileTranscriptionOutcome FileTranscriptionCheckpoint::outcomeIncludingIncomplete(
    const FileTranscriptionRequest& request, const QString& engineIdentifier) const {
    const auto inSession = [&](qint64 ms) { return saturatingAdd(request.audioStartOffsetMs, ms); };
    FileTranscriptionOutcome outcome{
        .segments = FileTranscriptionAssembler::segments(completed, request, engineIdentifier),
        .gaps = {},
    };
    for (const FileTranscriptionChunk& chunk : FileTranscriptionChunk::plan(durationMs, configuration)) {
        if (isCompleted(chunk)) continue;
        const auto known = std::ranges::find(gaps, inSession(chunk.coreStartMs), &FileTranscriptionGap::startMs);
        outcome.gaps.push_back(
            known != gaps.end()
                ? *known
                : FileTranscriptionGap{inSession(chunk.coreStartMs), inSession(chunk.coreEndMs),
                                       QStringLiteral("This recording segment has not finished offline "
                                                      "transcription. The original audio is retained.")});
    }
    if (configuration.maximumDurationMs < durationMs) {
        outcome.gaps.push_back({inSession(configuration.maximumDurationMs), inSession(durationMs),
                                QStringLiteral("Audio beyond the capture limit is retained but was not transcribed.")});
    }
    return outcome;
}

void FileTranscriptionCheckpoint::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("sessionID", sessionID);
    json.member("input", input);
    json.member("modelSHA256", modelSHA256);
    json.member("localeIdentifier", localeIdentifier);
    json.member("audioStartOffsetMs", audioStartOffsetMs);
    json.member("configuration", configuration);
    json.member("durationMs", durationMs);
    json.member("status", status);
    json.member("completed", completed);
    json.member("gaps", gaps);
}
