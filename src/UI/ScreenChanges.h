#pragma once

#include <QObject>
#include <QTimer>

/// Tells that a screen came, went, moved, or that another part of it is free: once for all that changes together. For
/// the interface thread.
class ScreenChanges final : public QObject {
    Q_OBJECT

  public:
    ScreenChanges();

  Q_SIGNALS:
    void changed();

  private:
    QTimer report_;
};
