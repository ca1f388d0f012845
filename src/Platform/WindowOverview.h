#pragma once

#include <QDBusServiceWatcher>
#include <QObject>
#include <QTimer>
#include <QVariantMap>

/// The view of all windows by which GNOME's users change between them. It is drawn by the desktop itself, so no window
/// tells of it. For the interface thread.
class WindowOverview final : public QObject {
    Q_OBJECT

  public:
    WindowOverview();

    /// From its first frame to its last one, and as long as the desktop has not said whether it has one.
    bool isShown() const { return isOpen_ || closing_.isActive(); }

  private:
    Q_SLOT void noticeProperties(const QString& interface, const QVariantMap& changed);
    void ask();

    QDBusServiceWatcher shell_;
    bool isOpen_ = false;
    QTimer closing_;
};
