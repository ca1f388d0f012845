#include "UI/Companion/DesktopMotion/IdleCharacter.h"

#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QFile>

bool IdleCharacter::show(AppPersona persona) {
    if (tried_ != persona) {
        tried_ = persona;
        window_.reset();
        open(persona);
    }
    if (window_) window_->show();
    return window_ != nullptr;
}

void IdleCharacter::hide() {
    if (window_) window_->hide();
}

void IdleCharacter::open(AppPersona persona) {
    for (const QString& folder : OrvelCharacterArtworkStore::shared().folders()) {
        if (!QFile::exists(folder + QStringLiteral("/pack.json"))) continue;
        try {
            if (OrvelCharacterFramePack::read(folder).persona != rawValue(persona)) continue;
            auto artwork = OrvelDesktopMotionWindowController::Artwork::read(folder);
            window_ = std::make_unique<OrvelDesktopMotionWindowController>(engine_, settings_, std::move(artwork));
        } catch (const Error& error) {
            qWarning("The idle character can't be used: %s", error.what());
            continue;
        }
        using Window = OrvelDesktopMotionWindowController;
        connect(window_.get(), &Window::badgePressed, this, &IdleCharacter::badgePressed);
        connect(window_.get(), &Window::notebookPressed, this, &IdleCharacter::notebookPressed);
        connect(window_.get(), &Window::resourceFailed, this, &IdleCharacter::fail);
        return;
    }
}

void IdleCharacter::fail(const QString& reason) {
    qWarning("The idle character has to go: %s", qUtf8Printable(reason));
    window_->hide();
    window_.release()->deleteLater();  // it is the one that says so
    Q_EMIT failed();
}
