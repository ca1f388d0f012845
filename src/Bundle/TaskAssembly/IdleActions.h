#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"

#include <set>

/// Which actions of a recording did nothing, so that no agent and no language model is told to do them again, and which
/// keys have copied what. All lists are in the order of time.
namespace IdleActions {

/// The actions without the idle ones: a click on the bare desktop, a menu that was opened and closed again, a press
/// with which only dragging began, a window that was moved, keys that surely copied nothing, and a click in the
/// desktop's panel that brought up the window used next.
std::vector<BundleSemanticAction> leaveOut(const std::vector<BundleSemanticAction>& actions,
                                           const std::vector<ContextSnapshot>& contexts);

/// Clicks on a part that only holds others, of which nothing came either. They still tell that their window was used.
std::set<const BundleSemanticAction*> vainClicks(const std::vector<BundleSemanticAction>& actions,
                                                 const std::vector<ContextSnapshot>& contexts);

/// The keys that brought this onto the clipboard, one of the same `actions`. Null when it came of something else, such
/// as a menu, and for what is no change of the clipboard.
const BundleSemanticAction* keysFor(const BundleSemanticAction& change,
                                    const std::vector<BundleSemanticAction>& actions);

}  // namespace IdleActions
