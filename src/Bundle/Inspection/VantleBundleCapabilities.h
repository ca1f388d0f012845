#pragma once

#include "Core/Text/RawValue.h"

#include <map>

struct VantleBundleInspection;

/// What can be done with a work bundle.
enum class VantleBundleCapability {
    inspectContent,
    extractOriginalMedia,
    createThumbnail,
    createRevision,  ///< needed for all that follow, too
    removeScreenshot,
    addSupplement,
    editUserTask,
    editWorkflow,
};

/// Why a work bundle can't be edited, or not in one way.
struct VantleBundleCapabilityUnavailableReason {
    enum class Kind {
        unsupportedFormatVersion,
        missingRequiredEntry,
        incompleteAssetInventory,
        integrityNotDeclared,
        noScreenshotInventory,
        taskNotTold,  ///< an agent would read another task than the user sees
    };

    Kind kind{};
    QString detail;  ///< the version, file name or path that is the reason; empty for the last three

    /// For errors; English only.
    QString userFacingDescription() const;

    bool operator==(const VantleBundleCapabilityUnavailableReason&) const = default;
};

/// The same for the user.
QString userFacingCapabilityReason(const VantleBundleCapabilityUnavailableReason& reason);

/// Nothing stands in the way, or the reason does.
struct VantleBundleCapabilityAvailability {
    std::optional<VantleBundleCapabilityUnavailableReason> unavailableReason;

    bool isAvailable() const { return !unavailableReason; }

    bool operator==(const VantleBundleCapabilityAvailability&) const = default;
};

/// What can be done with one work bundle. Reading always can; for editing the bundle must be of a known format,
/// complete and verified.
struct VantleBundleCapabilities {
    std::map<VantleBundleCapability, VantleBundleCapabilityAvailability> values;

    /// Looks at everything in the inspection but its capabilities and media items.
    static VantleBundleCapabilities of(const VantleBundleInspection& inspection);

    /// What is not in `values` is unavailable.
    VantleBundleCapabilityAvailability operator[](VantleBundleCapability capability) const;

    bool operator==(const VantleBundleCapabilities&) const = default;
};

template <>
struct RawValues<VantleBundleCapability> {
    static constexpr std::array texts{
        "inspectContent",   "extractOriginalMedia", "createThumbnail", "createRevision",
        "removeScreenshot", "addSupplement",        "editUserTask",    "editWorkflow",
    };
};
