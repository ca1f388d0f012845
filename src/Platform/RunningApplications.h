#pragma once

#include "Platform/DesktopWindow.h"
#include "Platform/InstalledApplications.h"

#include <QImage>
#include <QObject>
#include <QPoint>
#include <QTimer>

#include <memory>
#include <set>
#include <vector>

class ApplicationIdentities;
class X11EventSource;

/// The programs that the user sees, and their windows.
///
/// The questions are answered as things stand now, on any thread and within about a millisecond; only the first
/// sight of a program takes longer.
class RunningApplications final : public QObject {
    Q_OBJECT

  public:
    /// Throws X11ConnectionLost when there is no desktop.
    RunningApplications();
    ~RunningApplications() override;

    /// The program the user works in; nothing while no window is active.
    std::optional<RunningApplication> frontmost() const;
    /// Its active window.
    std::optional<DesktopWindow> frontmostWindow() const;
    /// The window that gets the clicks at this place.
    std::optional<DesktopWindow> windowAt(QPoint point) const;
    /// The same with what is seen around it, for who looks again and again while the pointer rests there: `last` is the
    /// window that was found before. Nothing while a mouse button is held down.
    struct Sight {
        DesktopWindow window;
        QImage picture;  ///< as glimpseOf gives it
    };
    std::optional<Sight> lookAt(QPoint point, const QRect& around, std::optional<DesktopWindow> last) const;
    /// Nothing when it has closed.
    std::optional<DesktopWindow> window(quint32 id) const { return describe(id); }

    /// All windows, the front one first.
    std::vector<DesktopWindow> windows() const;
    /// Those of them in which the user can work: no menus, and nothing that is only seen while a program starts.
    std::vector<DesktopWindow> usableWindows() const;
    std::set<quint32> dialogsOf(quint32 window) const;
    /// Whether the window is a part of the desktop such as the task bar.
    bool isPanel(quint32 window) const;
    RunningApplication ownerOf(const DesktopWindow& window) const;

    /// The application's front window, also when it is minimised; nothing when it has none.
    std::optional<DesktopWindow> windowOf(const InstalledApplication& application) const;
    /// Brings a window forward and gives it the focus.
    void activate(const DesktopWindow& window) const;

  Q_SIGNALS:
    /// Another window is active, or none.
    void windowActivated();
    /// Another program became the frontmost one.
    void activated(const RunningApplication& application);
    /// Nothing is active any more but the desktop itself: the last window was closed or minimised.
    void allLeft();

  private:
    std::optional<DesktopWindow> describe(quint32 window) const;
    std::optional<RunningApplication> owner(quint32 window) const;
    void noticeActivation();

    std::unique_ptr<X11EventSource> events_;
    std::unique_ptr<ApplicationIdentities> identities_;
    std::optional<RunningApplication> last_;
    QTimer absence_;
};
