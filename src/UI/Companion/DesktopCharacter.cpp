#include "UI/Companion/DesktopCharacter.h"

void DesktopCharacter::show(AppPersona persona, const OrvelCompanionContent& content, bool isAtEdge) {
    panel(persona).present(content.applying(persona), isAtEdge);
}

void DesktopCharacter::hide() {
    if (panel_) panel_->hide();
}

OrvelCompanionWindowController& DesktopCharacter::panel(AppPersona persona) {
    if (panel_ && persona == persona_) return *panel_;
    persona_ = persona;
    panel_ = std::make_unique<OrvelCompanionWindowController>(engine_, clock_, settings_, persona);
    using Panel = OrvelCompanionWindowController;
    connect(panel_.get(), &Panel::badgePressed, this, &DesktopCharacter::badgePressed);
    connect(panel_.get(), &Panel::notebookPressed, this, &DesktopCharacter::notebookPressed);
    connect(panel_.get(), &Panel::statusPressed, this, &DesktopCharacter::statusPressed);
    connect(panel_.get(), &Panel::bubbleDismissed, this, &DesktopCharacter::bubbleDismissed);
    connect(panel_.get(), &Panel::finishPressed, this, &DesktopCharacter::finishPressed);
    return *panel_;
}
