#pragma once

#include "Platform/FloatingWindow.h"

#include <QQuickWindow>

/// A window that floats on the desktop: above the windows of all programs, without the keyboard, and with clicks going
/// through it where nothing is drawn. It is transparent, and its place is set in the desktop's coordinates.
///
/// In a handler of the pointer, only `QCursor::pos()` tells distances: an item's own coordinates move with the panel.
class Panel : public QQuickWindow {
    Q_OBJECT
    QML_ELEMENT
    /// Whether pixels can be half transparent. Without that, whatever is outside the outline is cut off, and soft edges
    /// and shadows look black: leave them out then.
    Q_PROPERTY(bool blends READ blends NOTIFY blendsChanged)
    /// Of the corners, when all that is drawn is a card that fills the panel.
    Q_PROPERTY(qreal cardRadius READ cardRadius WRITE setCardRadius)

  public:
    Panel();

    bool blends() const { return floating_.blends(); }
    qreal cardRadius() const { return cardRadius_.value_or(0); }
    void setCardRadius(qreal radius);

    /// For all other forms: tells what is drawn, and so takes clicks. Wanted before the panel is shown too, when there
    /// is nothing yet: without an outline, all of it counts.
    void setOutline(const QRegion& outline) { floating_.setOutline(outline); }

  Q_SIGNALS:
    void blendsChanged();

  private:
    void outlineCard();

    FloatingWindow floating_;
    std::optional<qreal> cardRadius_;
};
