#include "UI/Companion/DesktopCharacter.h"

#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

using namespace std::chrono_literals;
using Phase = OrvelCompanionPhase;

namespace {

bool hasNothingToTell(const OrvelCompanionContent& content) {
    const bool isOver = content.phase == Phase::completed || content.phase == Phase::failed;
    return content.phase == Phase::needsSetup || content.phase == Phase::ready || (isOver && !content.showsBubble());
}

}  // namespace

DesktopCharacter::DesktopCharacter(QQmlEngine& engine, Clock& clock, Settings& settings)
    : engine_(engine), clock_(clock), settings_(settings), idle_(engine, settings) {
    connect(&idle_, &IdleCharacter::badgePressed, this, &DesktopCharacter::badgePressed);
    connect(&idle_, &IdleCharacter::notebookPressed, this, &DesktopCharacter::notebookPressed);
    connect(&idle_, &IdleCharacter::failed, this, &DesktopCharacter::failed);
    // Both stand at the same place. The new one is drawn before the old one goes, so that the character doesn't blink.
    handover_.setSingleShot(true);
    handover_.setInterval(100ms);
    connect(&handover_, &QTimer::timeout, this, &DesktopCharacter::hideOther);
}

bool DesktopCharacter::isAvailable(AppPersona persona) {
    return !OrvelCharacterArtworkStore::shared().image(OrvelMotionManifest{persona}.fallbackAssetName()).isNull();
}

void DesktopCharacter::show(AppPersona persona, const OrvelCompanionContent& content, bool isAtEdge) {
    const bool wasIdle = isIdle_;
    isIdle_ = !isAtEdge && hasNothingToTell(content) && idle_.show(persona);
    if (!isIdle_) panel(persona).present(content.applying(persona), isAtEdge);
    if (isIdle_ != wasIdle) handover_.start();
}

void DesktopCharacter::hideOther() {
    if (!isIdle_) {
        idle_.hide();
    } else if (panel_) {
        panel_->hide();
    }
}

void DesktopCharacter::hide() {
    handover_.stop();
    idle_.hide();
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
