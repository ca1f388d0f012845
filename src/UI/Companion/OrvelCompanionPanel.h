#pragma once

#include "Core/Time/Clock.h"
#include "Platform/DesktopAppearance.h"
#include "UI/Companion/FigureGrip.h"
#include "UI/Companion/FigurePlacement.h"
#include "UI/Companion/FrameSpring.h"
#include "UI/Panel.h"
#include "UI/ScreenChanges.h"

#include <chrono>

/// The one window in which the character is on the desktop, whatever is drawn of it. It alone moves the character: from
/// one place or form to the next, after the pointer that carries it, and when the screens change.
///
/// The window stays as large as it is while the drawing grows or shrinks in it: a window and its content never change
/// at the same moment, and one would see that.
class OrvelCompanionPanel : public Panel {
    Q_OBJECT
    QML_ELEMENT
    /// Both in the panel: where the whole figure is drawn at full size, and what of it the present form takes.
    Q_PROPERTY(QRectF stage READ stage NOTIFY formChanged)
    Q_PROPERTY(QRectF form READ form NOTIFY formChanged)
    Q_PROPERTY(bool isAtLeft READ isAtLeft NOTIFY formChanged)
    Q_PROPERTY(bool isRecording READ isRecording NOTIFY formChanged)
    /// The part of the screen that can be used, in the panel.
    Q_PROPERTY(QRectF room READ room NOTIFY moved)
    /// The user has hold of it. Nothing changes under the hand that need not.
    Q_PROPERTY(bool isHeld READ isHeld NOTIFY isHeldChanged)
    /// The pointer is on the badge that is left at the edge.
    Q_PROPERTY(bool isNear READ isNear NOTIFY isNearChanged)

  public:
    OrvelCompanionPanel();

    static FigurePlacement::Screens desktopScreens();

    /// Comes first. The placement lives longer.
    void setPlacement(FigurePlacement& placement) { placement_ = &placement; }

    /// Shows the figure, or a recording's badge in its place.
    void stand(bool isRecording);
    /// Has the figure come out of the edge, and stay there as long as it speaks.
    void setSpeaking(bool isSpeaking);
    void putAway();
    /// The badge that is left at the edge becomes the figure.
    Q_INVOKABLE void open();

    /// All that is drawn, and which part of it is the character; in the panel.
    void setDrawing(const QRegion& drawn, const QRect& body);

    QRectF stage() const;
    QRectF form() const;
    bool isAtLeft() const { return isAtLeft_; }
    bool isRecording() const { return placement_ && placement_->isRecording(); }
    /// Only a badge is left of the figure, and nobody is near it.
    bool isCollapsed() const;
    QRectF room() const;
    bool isHeld() const { return grip_.isHeld(); }
    const DesktopAppearance& appearance() const { return appearance_; }
    bool isNear() const { return isNear_; }
    /// Of the character on the desktop.
    QRectF frame() const { return frame_; }
    QRectF area() const { return placement_->area(); }

  Q_SIGNALS:
    void formChanged();
    void moved();
    void isHeldChanged();
    void isNearChanged();
    /// It has, or will soon have, another place or form.
    void settled();
    /// The pointer carries it; in the desktop's coordinates.
    void carried(QPointF pointer);
    void putDown(bool wasCarried);
    /// Neither a drag nor a click on the badge that is left of the figure.
    void clicked(QPointF place);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void takePress();
    void takeRelease(bool wasDragged);
    void takeClick(QPointF place);

    void followScreens();
    void followPointer();
    void settle(bool isAnimated);
    void animate();
    void arrive();
    void place(const QRectF& frame);

    FigurePlacement* placement_ = nullptr;
    FigureGrip grip_;
    SystemClock clock_;
    DesktopAppearance appearance_;
    ScreenChanges screens_;

    QRectF frame_;       ///< before it is rounded to pixels
    QSizeF figureSize_;  ///< for which the window is made
    bool isAtLeft_ = false;
    QRect body_;
    bool isSpeaking_ = false;
    bool isNear_ = false;

    FrameSpring spring_;
    std::chrono::nanoseconds lastStep_{};
    QTimer animation_;
    QTimer pointerLooks_;  ///< while it is docked
};
