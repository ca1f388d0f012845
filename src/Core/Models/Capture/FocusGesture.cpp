#include "Core/Models/Capture/FocusGesture.h"

std::optional<QString> FocusCaptureAssets::screenEvidenceGapDetail() const {
    if (freshness == ScreenObservationFreshness::fresh) return std::nullopt;
    return errorMessage.value_or(QStringLiteral("No fresh screen frame was captured for the focus gesture."));
}
