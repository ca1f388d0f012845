#include "Platform/Linux/Accessibility/ChromiumDescription.h"

#include <QThread>

#include <algorithm>
#include <cstdlib>
#include <ranges>

ChromiumDescription::ChromiumDescription(const FoundWindow& window, const KnownProgram& program, ElementFacts facts)
    : BrowserDescription(window, program, std::move(facts)) {
    const DesktopWindow& shown = window.shown;
    if (!shown.isManaged || this->facts().name(root()) == shown.title) return;
    // The title of a page may have changed just now.
    constexpr int border = 20;
    const QSize difference = this->facts().frame(root()).value_or(shown.frame).size() - shown.frame.size();
    const bool isOther = std::abs(difference.width()) > border || std::abs(difference.height()) > border;
    if (isOther) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
}

std::optional<AccessibleElement> ChromiumDescription::elementAt(QPoint place) {
    auto found = toldTwice(place);
    const bool isArea = found && !Roles::isClickable(facts().role(*found)) && facts().hasChildren(*found);
    if (auto words = isArea ? wordsAt(place, *found) : std::nullopt) return words;
    return found;
}

std::optional<AccessibleElement> ChromiumDescription::toldTwice(QPoint place) {
    std::optional<AccessibleElement> last;
    constexpr int mostLooks = 4;
    for (int look = 0; look < mostLooks; ++look) {
        const auto found = BrowserDescription::elementAt(place);
        if (look > 0 && found == last) return found;
        last = found;
        letLook();
    }
    return std::nullopt;
}

void ChromiumDescription::letLook() {
    QThread::msleep(100);
    facts().forgetAll();  // each look begins with the window
}

/// On the words of an option, an item or a button, it finds nothing, and goes on telling of the area that was found
/// last. But it finds the same element at its edge, if nothing else lies above it.
std::optional<AccessibleElement> ChromiumDescription::wordsAt(QPoint place, const AccessibleElement& area) {
    AccessibleElement inner = area;
    constexpr int deepest = 50;
    for (int depth = 0; depth < deepest; ++depth) {
        constexpr qint64 mostParts = 200;
        const std::vector<AccessibleElement> parts = childrenOf(inner, mostParts);
        facts().ask(parts, {ElementFacts::Fact::frame});
        const auto isHere = [&](const AccessibleElement& part) {
            return frameOf(part).value_or(QRect()).contains(place) && !isHidden(part);
        };
        const auto upwards = parts | std::views::reverse;  // what comes later lies above
        const auto part = std::ranges::find_if(upwards, isHere);
        if (part == upwards.end()) break;
        inner = *part;
    }
    const AtspiRole role = facts().role(inner);
    if (!Roles::isClickable(role) && !Roles::isItem(role) && !Roles::opensList(role)) return std::nullopt;
    const QPoint edge = frameOf(inner).value_or(QRect()).bottomRight() - QPoint(3, 3);
    innermostAt(edge, root());
    letLook();
    return innermostAt(edge, root()) == inner ? std::optional(inner) : std::nullopt;
}
