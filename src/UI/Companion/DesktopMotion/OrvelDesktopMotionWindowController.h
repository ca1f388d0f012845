#pragma once

#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include <QImage>

class OrvelFrameCanvasView;

/// What the character does while there is nothing to tell: it stands there, blinks and breathes, as often as `resting`
/// in artwork/clips.py says, and every now and then it does something (IdleActions). Only the playing is done here; the
/// canvas is in the companion's window, which knows the place. For the interface thread.
class OrvelDesktopMotionWindowController final : public QObject {
    Q_OBJECT

  public:
    struct Artwork {
        QString root;
        OrvelCharacterFramePack::Sequences sequences;
        QImage badge;

        /// What a frame pack holds. Throws what OrvelCharacterFramePack throws.
        static Artwork read(const QString& root);
    };

    OrvelDesktopMotionWindowController(Clock& clock, OrvelFrameCanvasView& canvas, Artwork artwork);

    const QImage& badge() const { return artwork_.badge; }

    /// Both do nothing when it is so already.
    void start();
    /// Gives the memory of the pictures back, too.
    void stop();
    /// With reduced motion it just stands there.
    void setReducesMotion(bool reducesMotion);

  Q_SIGNALS:
    /// A picture is missing or damaged: the character can't go on.
    void resourceFailed(const QString& reason);

  private:
    void act();
    void rest();
    void play(const OrvelFrameSequence& sequence, bool loops);
    Async<> perform(QString action);

    Clock& clock_;
    const Artwork artwork_;
    OrvelFrameCanvasView& canvas_;
    AsyncScope acting_;
};
