#include "Capture/Accessibility/AccessibilityNodeSnapshot.h"
#include "Capture/Accessibility/AccessibilityReadPolicy.h"
#include "Capture/Accessibility/AccessibilityReadResult.h"
#include "Capture/Sentinel/SentinelObservation.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

TEST(CaptureRecords, KeepTheirStoredForm) {
    expectStoredForm<AccessibilityNodeSnapshot>(R"({
        "role?": "push button", "subrole?": "AXSecureTextField", "title?": "Send", "description?": "d",
        "identifier?": "i", "frame?": {"x": 1.5, "y": -2, "width": 3, "height": 4}, "actions": ["press"],
        "children": [{"actions": [], "children": [], "isSecure": true}], "isSecure": false
    })");
    expectStoredForm<AccessibilityReadFailure>(R"({"status": "timeout", "reason": "r", "axErrorCode?": -25204})");
    expectStoredForm<AccessibilityReadPolicy>(R"({
        "identifier": "i", "version": 1, "messageTimeoutMs": 2, "operationTimeoutMs": 3, "maximumDepth": 4,
        "maximumNodeCount": 5, "maximumChildrenPerNode": 6, "maximumActionsPerNode": 7, "maximumStringLength": 8
    })");
    expectStoredForm<SentinelObservation>(R"({
        "id": "9F0E1D2C-3B4A-4958-8776-655443322110", "coalescingKey?": "k", "extendsExistingWindowOnly": true,
        "offsetMs": 1, "trigger": "t", "contextRef?": "c", "targetLocatorRefs": ["l"], "recentTranscript?": "r",
        "observedText?": "o", "accessibilityStatus?": "ok", "visualChangeScore?": 0.5, "textGrowthCharacters?": 2,
        "candidateReferentIDs": ["x"], "finalStatePresent": false, "attributes*": {"detail": null}
    })");
}
