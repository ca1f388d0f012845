#pragma once

#include "Core/Async/Async.h"

#include <QObject>
#include <QTimer>
#include <QVariantMap>

/// The view of all windows by which GNOME's users change between them. The desktop draws it itself, so no window tells
/// of it. For the interface thread.
class WindowOverview final : public QObject {
    Q_OBJECT

  public:
    WindowOverview();

    /// From its first frame on until half a second after it was closed: the windows return to their places. True also
    /// when the desktop has one and doesn't answer.
    Async<bool> isShown() const;

  private:
    Q_SLOT void noticeProperties(const QString& interface, const QVariantMap& changed);

    QTimer closing_;
};
