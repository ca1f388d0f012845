#include "Bundle/Library/VantleExportedArchive.h"

#include <tuple>

bool VantleExportedArchive::identitiesMatch() const {
    return Files::identity(sourcePath) == sourceIdentity && Files::identity(exportPath) == exportIdentity;
}

bool VantleExportedArchive::operator==(const VantleExportedArchive& other) const {
    const auto compared = [](const VantleExportedArchive& archive) {
        return std::tie(archive.sourcePath, archive.exportPath, archive.bundleID, archive.archiveSHA256,
                        archive.sourceIdentity, archive.exportIdentity);
    };
    return compared(*this) == compared(other);
}
