#include "Capture/Session/SessionFolder.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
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

SessionFolder::~SessionFolder() {
    if (isKept_) return;
    // Refuses whatever else may lie there by now: a link, a file, a folder that leads out of the root.
    ignoringErrors([this] { Files::removeFolder(path_, captureRoot_); });
}
