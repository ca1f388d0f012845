#pragma once

#include "UI/Companion/MotionPlayback/OrvelIdleDockState.h"

#include <QRectF>

#include <vector>

class Settings;

/// Where on the desktop the character is, and in which form: the whole figure, standing free or at a screen's edge, the
/// small badge that is left of it there, or the badge of a recording. Answers what a drag, the pointer's nearness or
/// another set of screens make of it. Knows no windows. All places are in the desktop's coordinates.
///
/// The figure's place is the user's choice and outlasts the application. The recording's badge has one of its own,
/// which is kept as long as this object.
class FigurePlacement final {
  public:
    using Presentation = OrvelIdleDockState::Presentation;
    using Side = OrvelIdleDockState::Side;

    struct Screen {
        QString id;  ///< the monitor's own; two of one make may have the same
        QRectF frame;
        QRectF usable;  ///< without the desktop's own bars
        QString output = {};
    };
    /// The main one first.
    using Screens = std::vector<Screen>;

    /// There must be a screen.
    FigurePlacement(Settings& settings, Screens screens);

    /// Goes where the user has put it: whenever the figure appears.
    void restore();
    /// The same as long as it isn't held, so it comes back with its screen. Does nothing while there is none.
    void setScreens(Screens screens);

    /// For a recording there is only a badge, first at the edge of the screen that has the pointer.
    void setRecording(bool isRecording, QPointF pointer);
    bool isRecording() const { return isRecording_; }

    Presentation presentation() const { return dock_.presentation; }
    /// Whether there is the whole figure.
    bool showsFigure() const;
    bool isDocked() const { return !isRecording_ && dock_.placement; }
    /// The edge that it belongs to; right when it stands free.
    Side side() const;
    QRectF frame() const;
    /// As the screen allows.
    QSizeF figureSize() const;
    /// The free part of its screen.
    QRectF area() const { return screen().usable; }

    /// The user takes hold of what is shown in `frame`; `body` is what can be seen of that. Then the pointer carries it
    /// all this way. At an edge the figure becomes the badge at once, and comes back when it is pulled away; between
    /// two screens only when it is put down there.
    void lift(const QRectF& frame, const QRectF& body);
    void carry(QPointF way, QPointF pointer);
    void putDown();

    /// The badge becomes the figure, at its edge.
    void open();
    enum class Hand {
        free,
        here,       ///< busy with the figure
        elsewhere,  ///< holds a mouse button down for another window
    };
    /// The docked forms follow the pointer; `now` is in seconds. True when there is another form.
    bool follow(QPointF pointer, Hand hand, double now);

  private:
    struct Held {
        QRectF frame;
        QRectF body;
        QSizeF figure;  ///< stays as large as it is as long as it is held
        QRectF carried;
        std::optional<Side> previewedSide;
        QString screen;
        bool hasMoved = false;
        bool haveScreensChanged = false;
    };

    QSizeF size() const;
    const Screen& screen() const;
    const Screen& screenAt(QPointF point) const;
    const Screen& screenOf(const QRectF& frame) const;
    const Screen& screenNamed(const QString& id) const;
    bool isBetweenScreens(Side side, QPointF pointer) const;
    void dock(const Held& held);
    void restoreAsItWas();
    void standAt(QPointF foot, const Screen& screen);
    void save();

    /// Since when the pointer has been at a place.
    struct Rest {
        QPointF place;
        double since = 0;
    };

    Settings& settings_;
    Screens screens_;
    OrvelIdleDockState dock_;
    QPointF foot_;  ///< the lower left corner of the free figure
    bool isSaved_ = true;
    bool isRecording_ = false;
    std::optional<OrvelIdleDockState::Placement> recording_;
    std::optional<Held> held_;
    Rest rest_;
    bool isBusyBeside_ = false;  ///< the pointer works with what lies near the badge, and has not left since
};
