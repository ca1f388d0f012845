#pragma once

#include "Core/Uuid.h"
#include "Support/Demonstration.h"

/// Where the session folders of a test lie.
inline QString captureRoot(const TemporaryFolder& folder) { return folder.path(u"Captures"); }

/// A demonstration as the capture service hands it on when it has stopped: in a session folder of its own.
inline CaptureSessionResult finishedCapture(const TemporaryFolder& folder, const VantleBundleBuildRequest& request) {
    folder.makeFolder(u"Captures");
    CaptureSessionResult capture{.descriptor = request.session,
                                 .workingDirectory = captureRoot(folder) + u'/' + uuidText(request.session.id),
                                 .events = request.events,
                                 .transcript = request.transcript,
                                 .contexts = request.contexts,
                                 .assets = request.assets,
                                 .capturePolicy = *request.capturePolicy};
    QDir().rename(folder.path(u"session"), capture.workingDirectory);
    for (CapturedAsset& asset : capture.assets) {
        asset.sourcePath = capture.workingDirectory + u'/' + asset.relativePath;
        if (asset.kind == u"audio.original") capture.audioPath = asset.sourcePath;
    }
    return capture;
}
