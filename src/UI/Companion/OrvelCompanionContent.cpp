#include "UI/Companion/OrvelCompanionContent.h"

#include "Core/Text/AppText.h"

using Phase = OrvelCompanionPhase;

namespace {

AppPersonaSpeechMood moodOf(Phase phase) {
    switch (phase) {
        case Phase::ready:
            return AppPersonaSpeechMood::friendly;
        case Phase::preparing:
        case Phase::recording:
        case Phase::organizing:
            return AppPersonaSpeechMood::working;
        case Phase::completed:
            return AppPersonaSpeechMood::celebrating;
        case Phase::needsSetup:
        case Phase::attention:
        case Phase::failed:
            break;
    }
    return AppPersonaSpeechMood::serious;
}

}  // namespace

OrvelCompanionContent OrvelCompanionContent::applying(AppPersona persona) const {
    OrvelCompanionContent content = *this;
    for (QString* text : {&content.title, &content.message, &content.arrangeWorkTitle, &content.edgeActionTitle}) {
        *text = AppText::namingPersona(persona, *text);
    }
    for (auto* text : {&content.badgeText, &content.edgeStatusText}) {
        if (*text) *text = AppText::namingPersona(persona, **text);
    }
    content.title = decoratingSpeech(persona, content.title, moodOf(phase));
    return content;
}

bool OrvelCompanionContent::hasBubble() const {
    return allowsDesktopBubble && (phase == Phase::completed || phase == Phase::failed);
}

bool OrvelCompanionContent::isRecording() const { return phase == Phase::recording || phase == Phase::attention; }
