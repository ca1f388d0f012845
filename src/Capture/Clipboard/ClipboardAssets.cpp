#include "Capture/Clipboard/ClipboardAssets.h"

#include "Capture/Clipboard/ClipboardRiskScanner.h"
#include "Capture/Clipboard/CopiedContent.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JSONValue.h"
#include "Core/Json/JsonText.h"
#include "Core/Text/Secrets.h"

#include <QFileInfo>
#include <QMimeDatabase>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

const QString folder = u"assets/clipboard"_s;

// Files may lie on a disk or a server that doesn't answer.
constexpr qint64 metadataTimeoutMs = 750;
constexpr qint64 copyTimeoutMs = 1500;
constexpr qint64 hashTimeoutMs = 1500;
constexpr qint64 largestHashed = 256 << 20;

/// Nobody copies these as files; but some hold what is secret, such as the settings that a process was started with.
bool isMadeBySystem(const QString& path) {
    const QString file = QFileInfo(path).canonicalFilePath();
    return std::ranges::any_of(std::array{u"/proc/"_s, u"/sys/"_s, u"/dev/"_s},
                               [&](const QString& folder) { return file.startsWith(folder); });
}

struct ClipboardFileMetadata {
    qint64 byteSize = 0;
    QString mimeType = u"application/octet-stream"_s;
    bool isRegularFile = false;
    QString status;

    static ClipboardFileMetadata of(const QString& path) {
        if (!Files::exists(path)) throw FileError(FileError::Task::read, path, FileError::Kind::missing);
        ClipboardFileMetadata metadata{.status = u"complete"_s};
        if (const auto identity = Files::identity(path); identity && !isMadeBySystem(path)) {
            metadata.byteSize = identity->byteSize;
            metadata.mimeType = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name();
            metadata.isRegularFile = true;
        }
        return metadata;
    }
};

struct Hash {
    QString status;
    std::optional<QString> digest;
};

Async<ClipboardFileMetadata> readMetadata(Clock& clock, QString path) {
    auto metadata = co_await AsyncDeadline::runDetached(
        clock, metadataTimeoutMs, [path](const std::stop_token&) { return ClipboardFileMetadata::of(path); });
    if (metadata.isSuccess()) co_return metadata.take();
    co_return {.status = metadata.isTimedOut() ? u"timed-out"_s : u"failed"_s};
}

Async<Hash> hash(Clock& clock, QString path, ClipboardFileMetadata metadata) {
    if (!metadata.isRegularFile) co_return {.status = u"skipped-non-regular"_s};
    if (metadata.byteSize > largestHashed) co_return {.status = u"skipped-size-boundary"_s};
    auto digest = co_await AsyncDeadline::runDetached(
        clock, hashTimeoutMs, [path](const std::stop_token& stop) { return VantleFileHash::hexDigest(path, stop); });
    if (digest.isSuccess()) co_return {.status = u"complete"_s, .digest = digest.take()};
    co_return {.status = digest.isTimedOut() ? u"timed-out"_s : u"failed"_s};
}

bool holdsPrivateKey(const QString& path) {
    return Secrets::isIn(QString::fromLatin1(InputFile(path).readAll(CopiedContent::largestFile)),
                         Secrets::Kind::privateKey);
}

/// Why the file is not in the recording's folder; nothing when it is.
Async<std::optional<QString>> embed(Clock& clock, ClipboardAssets::FileCopier copy, QString path, QString target) {
    auto copied = co_await AsyncDeadline::runDetached(
        clock, copyTimeoutMs,
        [copy, path, target](const std::stop_token& stop) -> std::optional<QString> {
            copy(path, target, stop);
            // In the copy, since the file may be another one by now.
            if (!holdsPrivateKey(target)) return std::nullopt;
            Files::remove(target);
            return u"file holds a private key"_s;
        },
        [target](const auto&) { Files::remove(target); });
    if (copied.isTimedOut()) co_return u"embed-copy-timed-out"_s;
    try {
        co_return copied.take();
    } catch (const FileError& error) {
        co_return error.kind() == FileError::Kind::exists ? u"embed-move-failed"_s : u"embed-copy-failed"_s;
    } catch (const Error&) {
        co_return u"embed-copy-failed"_s;
    }
}

QString reasonWithoutCopy(const ClipboardFileMetadata& metadata) {
    return metadata.byteSize > CopiedContent::largestFile
               ? u"file exceeds %1 MiB"_s.arg(CopiedContent::largestFile >> 20)
               : u"not a regular file or metadata unavailable"_s;
}

/// False when the file can't be written.
Async<bool> write(QString path, QByteArray content) {
    const auto written = co_await inBackground([path, content](const std::stop_token&) {
                             Files::write(path, content, Storage::temporary);
                         }).result();
    co_return !written.error();
}

}  // namespace

void ClipboardAssets::copyRegularFile(const QString& from, const QString& to, const std::stop_token& stop) {
    Files::copy(from, to, stop);
}

ClipboardAssets::ClipboardAssets(Clock& clock, QString sessionFolder, FileCopier copier)
    : clock_(clock), sessionFolder_(std::move(sessionFolder)), copier_(std::move(copier)) {
    Files::ensureFolder(sessionFolder_ + u'/' + folder);
}

CapturedAsset ClipboardAssets::makeAsset(const QString& id, const QString& kind, const QString& nameEnding,
                                         const QString& mimeType) const {
    const QString relativePath = folder + u'/' + Paths::shortenedFileName(id + nameEnding);
    return {.id = id,
            .kind = kind,
            .sourcePath = sessionFolder_ + u'/' + relativePath,
            .relativePath = relativePath,
            .mimeType = mimeType};
}

Async<std::optional<ClipboardAssets::Text>> ClipboardAssets::captureText(qint64 change, QString text) const {
    const QString id = u"clipboard-%1-text"_s.arg(change, 3, 10, QChar(u'0'));
    Text captured{makeAsset(id, u"clipboard.text"_s, u".txt"_s, u"text/plain; charset=utf-8"_s), {}};
    const auto writeAndScan = [asset = captured.asset, text](const std::stop_token&) {
        Files::write(asset.sourcePath, text.toUtf8(), Storage::temporary);
        return ClipboardRiskScanner::findings(text, asset.id);
    };
    auto risks = co_await inBackground(writeAndScan).result();
    if (risks.error()) co_return std::nullopt;
    captured.risks = risks.take();
    for (const RiskFinding& risk : captured.risks) captured.asset.riskFindingRefs.push_back(risk.id);
    co_return captured;
}

Async<std::optional<CapturedAsset>> ClipboardAssets::captureImage(qint64 change, QByteArray png) const {
    const QString id = u"clipboard-%1-image"_s.arg(change, 3, 10, QChar(u'0'));
    const CapturedAsset asset = makeAsset(id, u"clipboard.image"_s, u".png"_s, u"image/png"_s);
    co_return co_await write(asset.sourcePath, png) ? std::optional(asset) : std::nullopt;
}

Async<std::optional<CapturedAsset>> ClipboardAssets::captureFile(qint64 change, qint64 position, QString path) const {
    const ClipboardFileMetadata metadata = co_await readMetadata(clock_, path);
    const QString name = Paths::fileName(path);
    const QString id = u"clipboard-%1-file-%2"_s.arg(change, 3, 10, QChar(u'0')).arg(position + 1, 2, 10, QChar(u'0'));

    QString reason = reasonWithoutCopy(metadata);
    if (metadata.isRegularFile && metadata.byteSize <= CopiedContent::largestFile) {
        const CapturedAsset copy =
            makeAsset(id, u"clipboard.file"_s, u'-' + Paths::safeFileName(name), metadata.mimeType);
        const auto failure = co_await embed(clock_, copier_, path, copy.sourcePath);
        if (!failure) co_return copy;
        reason = *failure;
    }

    const Hash hashed = co_await hash(clock_, path, metadata);
    const JSONValue description(JSONValue::Object{
        {u"name"_s, name},
        {u"path"_s, path},
        {u"byteSize"_s, metadata.byteSize},
        {u"sha256"_s, hashed.digest},
        {u"hashStatus"_s, hashed.status},
        {u"metadataStatus"_s, metadata.status},
        {u"embedded"_s, false},
        {u"reason"_s, reason},
    });
    const CapturedAsset reference =
        makeAsset(id, u"clipboard.file-reference"_s, u"-metadata.json"_s, u"application/json"_s);
    const bool isWritten = co_await write(reference.sourcePath, writeJson(description.toQJson(), JsonStyle::indented));
    co_return isWritten ? std::optional(reference) : std::nullopt;
}
