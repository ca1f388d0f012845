#include "Platform/Linux/Accessibility/BrowserDialogs.h"

#include "Platform/Linux/Accessibility/ElementFacts.h"

#include <algorithm>

namespace {

/// The outermost element of the same program that this one lies in.
AccessibleElement rootAround(AccessibleElement element, ElementFacts& facts) {
    constexpr int deepest = 40;
    for (int level = 0; level < deepest; ++level) {
        auto parent = facts.parent(element);
        if (!parent || parent->program != element.program) break;
        element = std::move(*parent);
    }
    return element;
}

}  // namespace

KnownProgram BrowserDialogs::programFor(const DesktopWindow& window, const KnownProgram& browser,
                                        const AccessibilityBus& bus) {
    const auto holder = window.dialogOf ? KnownPrograms::keyboardHolder(browser.root.program) : std::nullopt;
    if (!holder) return browser;
    ElementFacts facts(bus, ATSPI_COORD_TYPE_SCREEN);
    const AccessibleElement root = rootAround(*holder, facts);
    constexpr qint64 mostDialogs = 10;
    const auto isIt = [&](const AccessibleElement& one) {
        return facts.name(one).value_or(ForeignText()) == window.title;
    };
    const bool isDialog = root != browser.root && std::ranges::any_of(facts.children(root, mostDialogs), isIt);
    return isDialog ? KnownProgram{.root = root} : browser;
}
