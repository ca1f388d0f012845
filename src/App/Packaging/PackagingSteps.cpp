#include "App/Packaging/PackagingSteps.h"

#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/FileError.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Text/AppText.h"

namespace {

QString describe(const std::exception_ptr& underlying, const std::optional<QString>& recoveryPath) {
    const QString reason = messageAboutRecording(underlying);
    if (!recoveryPath) return reason;
    return reason +
           AppText::bilingual(u"\n可恢复材料保留在：%1。", u"\nRecoverable material remains at: %1.", {*recoveryPath});
}

}  // namespace

RecoverablePackagingFailure::RecoverablePackagingFailure(const std::exception_ptr& underlying,
                                                         const std::optional<QString>& recoveryPath)
    : Error(describe(underlying, recoveryPath)) {}

Async<VantleBundleResult> PackagingSteps::build(Clock& clock, QString temporaryFolder, VantleBundleBuildRequest request,
                                                std::shared_ptr<PackagingArtifactCleanup> cleanup) {
    auto build = [temporaryFolder, request = std::move(request), cleanup](std::stop_token stop) {
        const SystemClock ownClock;  // a late build may outlive the caller's
        try {
            return VantleBundleBuilder(ownClock, temporaryFolder).build(request, {}, stop);
        } catch (...) {
            // Whoever gave the build up decides about the recording, which may be in use again by now.
            if (stop.stop_requested()) throw;
            throw RecoverablePackagingFailure(std::current_exception(), cleanup->preserveRawEvidence());
        }
    };
    const double timeoutSeconds = VantleBundleBuilder::Limits().buildTimeoutSeconds;
    const auto discard = [cleanup](const VantleBundleResult& late) { cleanup->discardLateBuild(late); };
    auto outcome = co_await AsyncDeadline::runDetached(clock, static_cast<qint64>(timeoutSeconds * 1000),
                                                       std::move(build), discard);
    if (!outcome.isTimedOut()) co_return outcome.take();

    const auto preserve = [cleanup](std::stop_token) { return cleanup->preserveRawEvidence(); };
    const std::optional<QString> recoveryPath = co_await inBackground(preserve);
    throw RecoverablePackagingFailure(std::make_exception_ptr(VantleBundleError::buildTimedOut(timeoutSeconds)),
                                      recoveryPath);
}

Async<PreparedInitialWorkBundle> PackagingSteps::inspectSavedBundle(QString temporaryFolder, QString archivePath,
                                                                    QUuid expectedBundleID) {
    const auto inspect = [=](std::stop_token stop) -> PreparedInitialWorkBundle {
        auto bundle = std::make_shared<const VantleBundleMaterializationSession>(
            VantleBundleInspector(temporaryFolder).inspect(archivePath, stop));
        if (bundle->inspection().manifest.bundleID != expectedBundleID) {
            throw VantleBundleInspectionError::invalidBundle(QStringLiteral("The saved bundle identity changed."));
        }
        return bundle;
    };
    co_return co_await inBackground(inspect);
}
