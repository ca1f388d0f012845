#pragma once

#include "Core/Json/JsonRecord.h"

/// Where the idle character stands: free on the desktop, or docked at a screen's edge, where a small badge is left of
/// it. Distances are in the desktop's units, from the character to the edges of the usable screen; negative beyond
/// them.
struct OrvelIdleDockState {
    enum class Side { left, right };

    enum class Presentation {
        free,       ///< at full size where the user left it
        collapsed,  ///< docked, with a sliver of the badge
        badge,      ///< docked, with the whole badge, while the pointer is near
        character,  ///< docked, and at full size for a while
    };

    /// Kept in the settings as JSON with these names.
    struct Placement {
        QString screenID;
        Side side = Side::left;
        double relativeHeight = 0.5;  ///< 0 at the bottom of the usable screen, 1 at its top

        void describe(JsonMembers& json);
        bool operator==(const Placement&) const = default;
    };

    std::optional<Placement> placement;  ///< none while it stands free
    Presentation presentation = Presentation::free;
    std::optional<double> deadline;  ///< when the docked character collapses again, in seconds of the playback's time

    /// Docks it where it was, or on the first screen when that one is gone.
    void restore(std::optional<Placement> stored, const QStringList& availableScreenIDs);

    /// The edge that a character dropped here docks to.
    static std::optional<Side> snapSide(double leftDistance, double rightDistance);
    /// The edge to preview during a drag; one that is previewed already is held a little longer.
    static std::optional<Side> dragPreviewSide(double leftDistance, double rightDistance, std::optional<Side> previous);
};
template <>
struct RawValues<OrvelIdleDockState::Side> {
    static constexpr std::array texts{"left", "right"};
};
