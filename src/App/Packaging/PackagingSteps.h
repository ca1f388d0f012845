#pragma once

#include "App/Packaging/PackagingArtifactCleanup.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Core/Error.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/Time/Clock.h"

#include <memory>
#include <optional>

/// Packaging failed, and its materials are safe: the reason, followed by the place where they are.
class RecoverablePackagingFailure final : public Error {
  public:
    /// Without a place it reads like the reason alone.
    RecoverablePackagingFailure(const std::exception_ptr& underlying, const std::optional<QString>& recoveryPath);
};

/// A stored work bundle, read and checked, with a way to its pictures and sound.
using PreparedInitialWorkBundle = std::shared_ptr<const VantleBundleMaterializationSession>;

/// The slow steps between a recording and its work bundle. Each runs on a thread of its own, and whoever awaits it
/// gets one result.
///
/// The temporary folder is the application's private one.
namespace PackagingSteps {

/// Builds the ZIP in the time that VantleBundleBuilder has. Throws RecoverablePackagingFailure; the recording then
/// waits in the recovery folder. When the caller stops waiting, the recording stays where it is.
Async<VantleBundleResult> build(Clock& clock, QString temporaryFolder, VantleBundleBuildRequest request,
                                std::shared_ptr<PackagingArtifactCleanup> cleanup);

/// Reads a bundle back that was just built, before the library takes it. Throws VantleBundleInspectionError, also when
/// it is another one than expected, and what the inspector throws.
Async<PreparedInitialWorkBundle> inspectSavedBundle(QString temporaryFolder, QString archivePath,
                                                    QUuid expectedBundleID);

}  // namespace PackagingSteps
