#include "Capture/Session/SessionFolder.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Uuid.h"

SessionFolder::SessionFolder(const QString& captureRoot)
    : sessionID_(QUuid::createUuid()), captureRoot_(captureRoot), path_(captureRoot + u'/' + uuidText(sessionID_)) {
    try {
        Files::ensurePrivateFolder(captureRoot_);
        Files::createFolder(path_);
    } catch (const FileError& error) {
        throw CaptureSessionError::unableToCreateWorkingDirectory(error.message());
    }
}

void SessionFolder::tryOut(const QString& captureRoot) {
    // A full disk still takes names and a few bytes. This is the first picture of a large screen and some sound.
    constexpr qsizetype beginning = 4 << 20;
    Files::ensurePrivateFolder(captureRoot);
    const QString file = Paths::unfinished(captureRoot + QStringLiteral("/trial"));
    const auto remove = qScopeGuard([&] { ignoringErrors([&] { Files::remove(file); }); });
    Files::writeNew(file, QByteArray(beginning, 'x'), Storage::temporary);
}

SessionFolder::~SessionFolder() {
    if (isKept_) return;
    // Refuses whatever else may lie there by now: a link, a file, a folder that leads out of the root.
    ignoringErrors([this] { Files::removeFolder(path_, captureRoot_); });
}
