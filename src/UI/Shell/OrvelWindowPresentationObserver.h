#pragma once

#include "Platform/DesktopChanges.h"

#include <QPointer>
#include <QQmlEngine>
#include <QWindow>

/// Whether the user can see a window: it is open, not minimised, and others don't cover all of it.
///
///     OrvelWindowPresentationObserver {
///         target: page.Window.window
///         onIsPresentedChanged: …
///     }
class OrvelWindowPresentationObserver : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QWindow* target READ target WRITE setTarget NOTIFY targetChanged)
    Q_PROPERTY(bool isPresented READ isPresented NOTIFY isPresentedChanged)

  public:
    QWindow* target() const { return window_; }
    void setTarget(QWindow* window);
    bool isPresented() const { return isPresented_; }

  Q_SIGNALS:
    void targetChanged();
    void isPresentedChanged();

  private:
    void look();

    QPointer<QWindow> window_;
    std::unique_ptr<DesktopChanges> desktop_;  // since the window was open
    bool isPresented_ = false;
};
