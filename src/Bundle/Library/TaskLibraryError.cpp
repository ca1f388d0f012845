#include "Bundle/Library/TaskLibraryError.h"

#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

TaskLibraryError TaskLibraryError::taskNotFound(const QUuid& id) {
    return {Kind::taskNotFound, u"Work Bundle not found: "_s + uuidText(id)};
}

TaskLibraryError TaskLibraryError::bundleMissing(const QString& path) {
    return {Kind::bundleMissing, u"Work Bundle file is missing: "_s + path};
}

TaskLibraryError TaskLibraryError::singlePasteValidationFailed(const QString& reason) {
    return {Kind::singlePasteValidationFailed,
            u"This work bundle was not placed on the clipboard because validation failed: "_s + reason};
}

TaskLibraryError TaskLibraryError::unsafeLibraryEntry(const QString& pathOrName) {
    return {Kind::unsafeLibraryEntry, u"Task Library rejected an unsafe file or record: "_s + pathOrName};
}

TaskLibraryError TaskLibraryError::invalidLayoutMove(const QString& reason) {
    return {Kind::invalidLayoutMove, u"Task Library rejected an invalid list move: "_s + reason};
}

TaskLibraryError TaskLibraryError::emptyTitle() { return {Kind::emptyTitle, u"Task title cannot be empty."_s}; }

TaskLibraryError TaskLibraryError::pasteboardRejected() {
    return {Kind::pasteboardRejected, u"The system pasteboard did not accept the ZIP file."_s};
}

TaskLibraryError TaskLibraryError::singlePasteUpgradeRequired() {
    return {Kind::singlePasteUpgradeRequired,
            u"This earlier bundle must be upgraded to Bundle 6 before the persistent-path request can be copied."_s};
}

TaskLibraryError TaskLibraryError::archiveChangedAfterValidation() {
    return {Kind::archiveChangedAfterValidation,
            u"The work bundle changed after validation. Re-open it before preparing the clipboard."_s};
}

TaskLibraryError TaskLibraryError::vantleClipboardAuthorizationExpired() {
    return {Kind::vantleClipboardAuthorizationExpired,
            u"The validated Work Bundle clipboard authorization expired. Re-open the Work Bundle before copying its "
            u"complete request again."_s};
}

TaskLibraryError TaskLibraryError::revisionStagingMustBeOutsideLibrary() {
    return {Kind::revisionStagingMustBeOutsideLibrary,
            u"A derived bundle must be staged outside Task Library before the library transaction begins."_s};
}
