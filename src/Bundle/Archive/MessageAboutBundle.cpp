#include "Bundle/Archive/MessageAboutBundle.h"

#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"

namespace {

bool isAboutDamage(const std::exception_ptr& error) {
    using Inspection = VantleBundleInspectionError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const BundleArchivePreflightError& failure) {
        return failure.kind() == BundleArchivePreflightError::Kind::malformedArchive;
    } catch (const VantleBundleInspectionError& failure) {
        return failure.kind() == Inspection::missingEntry || failure.kind() == Inspection::checksumMismatch;
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace

QString messageAboutBundle(const QString& title, const std::exception_ptr& error) {
    if (!isAboutDamage(error)) return messageAbout(title, error);
    return AppText::bilingual(u"它的文件已损坏。请把完好的副本放回原处，或者重新录制这个任务。",
                              u"Its file is damaged. Put an undamaged copy in its place, or record the task again.");
}
