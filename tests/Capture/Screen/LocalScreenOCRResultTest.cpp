#include "Capture/Screen/LocalScreenOCRResult.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

TEST(LocalScreenOCRResult, IsStoredInItsFixedForm) {
    expectStoredForm<LocalScreenOCRResult>(R"({
        "status": "recognized",
        "items": [{"text": "Total", "confidence": 0.5, "bounds": {"x": 1.5, "y": 2, "width": 30, "height": 10}}],
        "detail?": "two columns",
        "truncated": true
    })");
}
