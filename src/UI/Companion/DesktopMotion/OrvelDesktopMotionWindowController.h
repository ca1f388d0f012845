#pragma once

#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"
#include "Platform/DesktopAppearance.h"
#include "UI/Companion/DesktopMotion/FrameSpring.h"
#include "UI/Companion/DesktopMotion/IdlePlacement.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include <QImage>
#include <QTimer>

class OrvelFrameCanvasView;
class OrvelIdleBadgeView;
class Panel;
class QQmlEngine;

/// The character while there is nothing to tell: it stands on the desktop, and every now and then it does something. It
/// can be dragged about; at a screen's left or right edge it becomes a small badge, which brings it back. For the
/// interface thread.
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

    OrvelDesktopMotionWindowController(QQmlEngine& engine, Settings& settings, Artwork artwork);
    ~OrvelDesktopMotionWindowController() override;

    /// Both do nothing when it is so already.
    void show();
    void hide();

  Q_SIGNALS:
    /// What the character holds was clicked.
    void badgePressed();
    void notebookPressed();
    /// A picture is missing or damaged: the character can't go on.
    void resourceFailed(const QString& reason);

  private:
    void followScreens();
    void followPointer();
    void followReducedMotion();

    void beginDrag();
    void place(const QRectF& frame);
    void updateOutline();
    /// Goes where the placement wants it.
    void settle(bool isAnimated);
    void animate();
    void arrive();
    void endAnimation();

    void rest();
    void scheduleIdle();
    Async<> actSometime();
    void play(const OrvelFrameSequence& clip);
    void actionCompleted();
    int decodeDimension() const;

    SystemClock clock_;
    const Artwork artwork_;
    IdlePlacement placement_;
    DesktopAppearance appearance_;
    std::unique_ptr<Panel> panel_;
    OrvelFrameCanvasView* canvas_;
    OrvelIdleBadgeView* badge_;

    QRectF frame_;        ///< of the panel, before it is rounded to pixels
    QRectF draggedBody_;  ///< what can be seen of the dragged character, in its window
    FrameSpring spring_;
    std::chrono::nanoseconds lastStep_{};
    QTimer animation_;
    QTimer pointerLooks_;  ///< while it is docked
    QString action_;       ///< the clip that plays
    AsyncScope idling_;
};
