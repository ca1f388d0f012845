#pragma once

#include "UI/ScreenChanges.h"

#include <QQuickWindow>
#include <QTimer>

/// A window without a frame, in which the character speaks to the user. It opens in the middle of the screen where the
/// pointer is, lets itself be dragged by what is no button, and comes back when it was dragged over the screen's edge.
class WelcomeTourWindow : public QQuickWindow {
    Q_OBJECT
    QML_ELEMENT
    /// Smaller screens make it smaller, in the same proportions.
    Q_PROPERTY(QSizeF fullSize MEMBER fullSize_ NOTIFY fullSizeChanged)
    /// Whether the desktop shows through where nothing is drawn.
    Q_PROPERTY(bool blends READ blends CONSTANT)

  public:
    WelcomeTourWindow();

    bool blends() const { return blends_; }

    /// For a pressed pointer, and while it moves after that
    Q_INVOKABLE void beginDrag();
    Q_INVOKABLE void continueDrag();
    Q_INVOKABLE void moveBy(int x, int y);

  Q_SIGNALS:
    void fullSizeChanged();

  protected:
    void showEvent(QShowEvent* event) override;
    void moveEvent(QMoveEvent* event) override;

  private:
    void center();
    void constrainToVisibleScreen();
    void place(const QRectF& frame);

    const bool blends_;
    ScreenChanges screens_;
    QSizeF fullSize_;
    QTimer settling_;  ///< looks for the end of a movement
    int checksLeft_ = 0;
    std::optional<QPoint> grip_;  ///< where the pointer holds it, when the window manager doesn't move windows
};
