#include "Bundle/Archive/MessageAboutBundle.h"

#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"

#include <algorithm>
#include <array>

namespace {

/// The file can be read, but is not what was written once. A changed byte may also look like encryption or like a
/// larger file.
bool isAboutDamage(const std::exception_ptr& error) {
    using Archive = BundleArchivePreflightError::Kind;
    using Inspection = VantleBundleInspectionError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const BundleArchivePreflightError& failure) {
        constexpr std::array others{Archive::unreadableArchive, Archive::archiveIsNotRegularFile,
                                    Archive::archiveTooLarge};
        return std::ranges::count(others, failure.kind()) == 0;
    } catch (const VantleBundleInspectionError& failure) {
        constexpr std::array damages{Inspection::missingEntry, Inspection::entryTooLarge,
                                     Inspection::checksumInventoryInvalid, Inspection::checksumMismatch};
        return std::ranges::count(damages, failure.kind()) > 0;
    } catch (const std::exception&) {
        return false;
    }
}

/// The file is whole, but holds what no version of this application writes.
bool isAboutStrangeContent(const std::exception_ptr& error) {
    using Inspection = VantleBundleInspectionError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const VantleBundleInspectionError& failure) {
        constexpr std::array oddities{Inspection::invalidBundle, Inspection::duplicateAssetID,
                                      Inspection::duplicateAssetRelativePath, Inspection::invalidAssetRelativePath,
                                      Inspection::inconsistentAssetEntry};
        return std::ranges::count(oddities, failure.kind()) > 0;
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace

QString messageAboutStrangeBundle() {
    return AppText::bilingual(
        u"它不是用这个应用制作的，或者后来被改动过。请向提供者索取另一份，或者重新录制这个任务。",
        u"It was not made by this app, or has been changed since. Ask whoever gave it to you for another copy, "
        u"or record the task again.");
}

QString messageAboutBundle(const QString& title, const std::exception_ptr& error) {
    if (isAboutStrangeContent(error)) return messageAboutStrangeBundle();
    if (!isAboutDamage(error)) return messageAbout(title, error);
    return AppText::bilingual(u"它的文件已损坏。请把完好的副本放回原处，或者重新录制这个任务。",
                              u"Its file is damaged. Put an undamaged copy in its place, or record the task again.");
}
