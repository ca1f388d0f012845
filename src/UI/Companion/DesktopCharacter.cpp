#include "UI/Companion/DesktopCharacter.h"

#include "Core/Error.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QFile>

namespace {

/// Where they are missing or damaged there are none.
std::optional<OrvelCompanionWindowController::Clips> clipsOf(AppPersona persona) {
    for (const QString& folder : OrvelCharacterArtworkStore::shared().folders()) {
        if (!QFile::exists(folder + QStringLiteral("/pack.json"))) continue;
        try {
            if (OrvelCharacterFramePack::read(folder).persona != rawValue(persona)) continue;
            return OrvelCompanionWindowController::Clips::read(folder);
        } catch (const Error& error) {
            qWarning("The character's clips can't be used: %s", error.what());
        }
    }
    return std::nullopt;
}

}  // namespace

DesktopCharacter::DesktopCharacter(QQmlEngine& engine, Clock& clock, Settings& settings)
    : engine_(engine), clock_(clock), settings_(settings) {}

bool DesktopCharacter::isAvailable(AppPersona persona) {
    return !OrvelCharacterArtworkStore::shared().image(OrvelMotionManifest{persona}.fallbackAssetName()).isNull();
}

void DesktopCharacter::show(AppPersona persona, const OrvelCompanionContent& content, bool isAtEdge) {
    companion(persona).present(content.applying(persona), isAtEdge);
}

void DesktopCharacter::hide() {
    if (companion_) companion_->hide();
}

OrvelCompanionWindowController& DesktopCharacter::companion(AppPersona persona) {
    if (companion_ && persona == persona_) return *companion_;
    persona_ = persona;
    if (!placement_) placement_ = std::make_unique<FigurePlacement>(settings_, OrvelCompanionPanel::desktopScreens());
    using Companion = OrvelCompanionWindowController;
    companion_ = std::make_unique<Companion>(engine_, clock_, *placement_, persona, clipsOf(persona));
    connect(companion_.get(), &Companion::badgePressed, this, &DesktopCharacter::badgePressed);
    connect(companion_.get(), &Companion::notebookPressed, this, &DesktopCharacter::notebookPressed);
    connect(companion_.get(), &Companion::statusPressed, this, &DesktopCharacter::statusPressed);
    connect(companion_.get(), &Companion::bubbleDismissed, this, &DesktopCharacter::bubbleDismissed);
    connect(companion_.get(), &Companion::finishPressed, this, &DesktopCharacter::finishPressed);
    return *companion_;
}
