#include "Platform/Linux/Accessibility/WindowSearch.h"

#include <algorithm>
#include <tuple>

namespace {

using Fact = ElementFacts::Fact;

qint64 sharedArea(const QRect& a, const QRect& b) {
    const QRect shared = a & b;
    return static_cast<qint64>(shared.width()) * shared.height();
}

/// A shadow or a border makes little difference.
bool isAlike(const QRect& a, const QRect& b) {
    const QRect both = a | b;
    return 2 * sharedArea(a, b) > sharedArea(both, both);
}

/// Many programs describe no window for a menu or a list, or an empty one.
bool isPopUpItself(const AccessibleElement& window, const QRect& popUp, ElementFacts& facts) {
    QRect frame = facts.frame(window).value_or(QRect());
    // Perhaps it does not know where it is, or counts from the window below.
    if (frame.topLeft().isNull() || frame.size() == popUp.size()) frame.moveTo(popUp.topLeft());
    if (!isAlike(frame, popUp) || facts.children(window, 1).empty()) return false;
    // The list of a box is described there.
    const auto around = facts.parent(window);
    return !around || facts.role(*around) != ATSPI_ROLE_COMBO_BOX;
}

/// How well one of the program's windows fits. The two descriptions of a window share no identifier. Several large
/// windows may lie at the same place, and small ones such as menus have no title, or the name of the program.
auto fit(const AccessibleElement& one, const DesktopWindow& window, ElementFacts& facts) {
    const QRect frame = facts.frame(one).value_or(QRect());
    const qint64 shared = sharedArea(frame, window.frame);
    if (!window.isManaged) {
        const bool isIt = isPopUpItself(one, window.frame, facts);
        const bool isActive = facts.has(one, ATSPI_STATE_ACTIVE);
        return std::tuple(isIt ? 1 + shared : 0, isActive, qint64{shared > 0});
    }
    // Messages often have no title, and are described as "Question". Helpers that a program hides have neither.
    const bool isNamed = !window.title.asWritten().isEmpty() && facts.name(one) == window.title;
    return std::tuple(qint64{isNamed}, shared > 0, 2 * shared - sharedArea(frame, frame));
}

/// Those with its title, or else all. Some programs describe dozens, and need not tell where each of them is.
std::vector<AccessibleElement> namedLike(const DesktopWindow& window, std::vector<AccessibleElement> windows,
                                         ElementFacts& facts) {
    facts.ask(windows, {Fact::name});
    const auto isOther = [&](const AccessibleElement& one) { return facts.name(one) != window.title; };
    const bool isNamed = !window.title.asWritten().isEmpty() && !std::ranges::all_of(windows, isOther);
    if (isNamed) std::erase_if(windows, isOther);
    return windows;
}

/// Those that fit best, which is one if it can be told from the others.
std::vector<AccessibleElement> bestOf(const std::vector<AccessibleElement>& windows, const DesktopWindow& window,
                                      ElementFacts& facts) {
    facts.ask(windows, {Fact::frame, Fact::states});
    std::vector<decltype(fit(windows.front(), window, facts))> fits;
    for (const AccessibleElement& one : windows) fits.push_back(fit(one, window, facts));
    const auto greatest = std::ranges::max(fits);
    std::vector<AccessibleElement> best;
    for (std::size_t index = 0; index < fits.size(); ++index) {
        if (fits[index] == greatest) best.push_back(windows[index]);
    }
    return best;
}

AccessibleElement findRoot(const DesktopWindow& window, const KnownProgram& program, ElementFacts& facts) {
    const std::vector<AccessibleElement> known = KnownPrograms::recall(WindowMemory::way, window);
    if (!known.empty() && facts.frame(known.front())) return known.front();
    constexpr qint64 mostWindows = 100;
    std::vector<AccessibleElement> windows = facts.children(program.root, mostWindows);
    if (windows.empty()) {
        // It no longer answers there, or has only begun to tell of itself.
        KnownPrograms::forget(window.processIdentifier);
        throw AccessibilityError(AccessibilityError::Kind::nothingThere);
    }
    if (windows.size() > 1 && window.isManaged) windows = namedLike(window, std::move(windows), facts);
    if (windows.size() > 1) windows = bestOf(windows, window, facts);
    if (!window.isManaged) return windows.front();
    if (windows.size() > 1) {
        // Two windows of the same folder may lie at the same place. While a menu is open, neither is active.
        std::erase_if(windows, [&](const AccessibleElement& one) { return !facts.has(one, ATSPI_STATE_ACTIVE); });
        if (windows.size() != 1) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
        return windows.front();
    }
    // Some toolkits write the name of the program behind the title.
    const QString name = facts.name(windows.front()).value_or(QString()).asWritten();
    if (!name.isEmpty() && window.title.asWritten().startsWith(name))
        KnownPrograms::note(WindowMemory::way, window, {windows.front()});
    return windows.front();
}

}  // namespace

FoundWindow findWindow(const DesktopWindow& window, const KnownProgram& program, ElementFacts& facts) {
    const AccessibleElement root = findRoot(window, program, facts);
    const bool isPopUp = !window.isManaged && !window.frame.isEmpty();
    return {.shown = window, .root = root, .isPart = isPopUp && !isPopUpItself(root, window.frame, facts)};
}
