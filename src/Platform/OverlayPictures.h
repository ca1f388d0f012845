#pragma once

#include <QImage>

#include <memory>
#include <set>

class X11Connection;

/// Pictures that float above all windows. The pointer goes through them, and what lies below works as ever; they never
/// get the focus, and are on every workspace. Gone with the object, or with the program.
///
/// Where no compositor runs, nothing can be half transparent: what is nearly transparent is left out then, and the rest
/// is solid.
class OverlayPictures {
  public:
    using ID = quint32;

    /// Throws X11ConnectionLost when there is no desktop.
    OverlayPictures();
    ~OverlayPictures();

    /// Shows the picture with its top left corner at this place of the desktop.
    ID show(const QImage& picture, QPoint place);
    /// Harmless when it is gone already.
    void remove(ID picture);
    void removeAll();

  private:
    const std::unique_ptr<X11Connection> connection_;
    std::set<ID> shown_;
};
