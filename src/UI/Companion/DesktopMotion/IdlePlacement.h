#pragma once

#include "UI/Companion/MotionPlayback/OrvelIdleDockState.h"

#include <QRectF>

#include <vector>

class Settings;

/// Where on the desktop the idle character is, and in which form: what a drag, the pointer's nearness or another set of
/// screens make of it. Knows no windows. All places are in the desktop's coordinates; the character is told by its
/// foot, so that it stays where it stands when its size changes.
///
/// The user's choice outlasts the application. In the settings it is measured upwards from the lower left corner of the
/// main screen, and the free place is shared with the companion's panel.
class IdlePlacement final {
  public:
    using Presentation = OrvelIdleDockState::Presentation;
    using Side = OrvelIdleDockState::Side;

    struct Screen {
        QString id;
        QRectF frame;
        QRectF usable;  ///< without the desktop's own bars
    };
    /// The main one first.
    using Screens = std::vector<Screen>;

    IdlePlacement(Settings& settings, Screens screens);

    /// Does nothing while there is none.
    void setScreens(Screens screens);

    Presentation presentation() const { return dock_.presentation; }
    /// The character itself is shown, not its badge.
    bool showsCharacter() const { return !dock_.placement || dock_.presentation == Presentation::character; }
    /// The edge; right when it stands free.
    Side side() const { return dock_.placement ? dock_.placement->side : Side::right; }
    QRectF frame() const { return frame(dock_.presentation); }
    /// That of the whole character. Its other forms at the same place lie within.
    QRectF room() const { return frame(dock_.placement ? Presentation::character : Presentation::free); }

    /// During a drag of the character. `origin` is where its window would be, `body` what can be seen of it there.
    /// At an edge it becomes the badge at once.
    void drag(QPointF origin, QRectF body, QPointF pointer);
    void endDrag();

    /// The badge was let go here.
    void dropBadge(const QRectF& badge);
    /// The badge becomes the character, at its edge.
    void open();

    /// The docked forms follow the pointer; `now` is in seconds. True when there is another form.
    bool follow(QPointF pointer, bool isInteracting, double now);

  private:
    static QSizeF characterSize(const Screen& screen);
    static QSizeF size(Presentation presentation, const Screen& screen);
    QRectF frame(Presentation presentation) const;
    const Screen& screen() const;
    const Screen& screenAt(QPointF point, const Screen& otherwise) const;
    void dockAt(const Screen& screen, Side side, double relativeHeight);
    void standAt(QPointF foot, const Screen& screen);
    void save() const;
    void restore();

    Settings& settings_;
    Screens screens_;
    OrvelIdleDockState dock_;
    QPointF foot_;  ///< the lower left corner of the free character
    std::optional<Side> previewedSide_;
    QString draggedOn_;  ///< the screen
};
