#pragma once

#include "Core/Models/Capture/PermissionSnapshot.h"

enum class CapturePermissionRequestDisposition {
    granted,
    awaitingSystemSettings,  ///< the user still has to allow it in the system's settings
    denied,                  ///< the user refused
    unavailable,             ///< the system does not allow it
};

/// What came of asking for a permission.
struct CapturePermissionRequestResult {
    CapturePermissionRequestDisposition disposition{};
    PermissionSnapshot snapshot;    ///< taken right after the request
    bool requiresRelaunch = false;  ///< the user has allowed it, but only for the next start of the application

    /// False while the user can still go on in the system's settings.
    bool shouldPresentFailure() const {
        return disposition == CapturePermissionRequestDisposition::denied ||
               disposition == CapturePermissionRequestDisposition::unavailable;
    }

    bool operator==(const CapturePermissionRequestResult&) const = default;
};
