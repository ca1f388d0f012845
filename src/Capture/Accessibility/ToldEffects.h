#pragma once

#include "Capture/Accessibility/AsksPrograms.h"
#include "Capture/Accessibility/ClickedElements.h"
#include "Core/Async/AsyncScope.h"
#include "Platform/AccessibleChanges.h"

/// What a click has done, as its program tells by itself: what has got the keyboard, was switched or chosen, and
/// whether a menu has opened. So a click gets its name also in a browser that was too slow to be asked before it, and
/// one on a label that of the box which it switches.
///
/// Only in browsers that answer late. For the interface thread.
class ToldEffects : AsksPrograms {
  public:
    struct Click;

    using AsksPrograms::AsksPrograms;

    void start();
    void stop();

    /// Call it at each press. If it `hasName` already, its program is asked for less.
    std::shared_ptr<const Click> follow(const ObservedInputEvent& press, bool hasName);
    /// Whether the last press has opened a menu or a list. The next one is no second half of a double click then.
    bool haveOpenedList() const;
    /// Whether what is told of this click may lie below a list that has just opened, or elsewhere in it.
    static std::function<bool(const AccessibilityNodeSnapshot&)> doubtAbout(std::shared_ptr<const Click> click);
    /// What was clicked, of which only `seen` is known. The same when it has done nothing that tells more.
    Async<ClickedElement> elementAt(std::shared_ptr<const Click> click, ClickedElement seen);

  private:
    void hear(const AccessibleChange& change);
    Async<> read(std::shared_ptr<Click> click);

    std::optional<AccessibleChanges> changes_;
    std::shared_ptr<Click> click_;  ///< the last one
    AsyncScope work_;
};
