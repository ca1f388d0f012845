#include "Platform/Linux/Accessibility/ChromiumDescription.h"

#include "Platform/Linux/Accessibility/KnownPrograms.h"

#include <QThread>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <iterator>
#include <ranges>

using namespace Qt::StringLiterals;

ChromiumDescription::ChromiumDescription(const FoundWindow& window, const KnownProgram& program, ElementFacts facts)
    : BrowserDescription(window, program, std::move(facts)) {
    const DesktopWindow& shown = window.shown;
    if (!shown.isManaged || this->facts().name(root()) == shown.title) return;
    // The title of a page may have changed just now, and the browser adds to it that there is sound, or no network.
    constexpr int border = 20;
    const QRect area = shown.paintedArea;
    const QSize difference = this->facts().frame(root()).value_or(area).size() - area.size();
    const bool isOther = std::abs(difference.width()) > border || std::abs(difference.height()) > border;
    if (isOther) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
}

std::optional<AccessibleElement> ChromiumDescription::elementAt(QPoint place) {
    if (!window().isPart && !hasLooked(place)) return std::nullopt;
    const auto found = BrowserDescription::elementAt(place);
    const bool isArea = found && !Roles::isClickable(facts().role(*found)) && facts().hasChildren(*found);
    if (auto words = isArea ? wordsAt(place, *found) : std::nullopt) return words;
    return found;
}

/// Whether it has told the same twice.
bool ChromiumDescription::hasLooked(QPoint place) {
    auto last = innermostAt(place, root());
    constexpr int mostLooks = 6;
    for (int look = 0; look < mostLooks; ++look) {
        letLook();
        auto found = innermostAt(place, root());
        const bool isPage = facts().role(found) == ATSPI_ROLE_DOCUMENT_WEB;  // perhaps it has yet to look for more
        if (found == last && (!isPage || look > 1)) return true;
        last = std::move(found);
    }
    return false;
}

void ChromiumDescription::letLook() { QThread::msleep(50); }

/// On the title of a tab it finds a text that it calls hidden and does not list.
std::optional<AccessibleElement> ChromiumDescription::partAt(QPoint place, const AccessibleElement& element) {
    auto part = BrowserDescription::partAt(place, element);
    if (!part || !Roles::isText(facts().role(*part)) || !isHidden(*part)) return part;
    const auto around = facts().parent(*part);
    return around && facts().role(*around) == ATSPI_ROLE_PAGE_TAB ? around : part;
}

/// The list of a box lies in a window of its own and does not tell where its items are. What is chosen there is told
/// by the browser itself.
std::optional<AccessibleElement> ChromiumDescription::itemAt(QPoint place) {
    const QRect list = window().shown.frame;
    for (const int y : {list.top() - 5, list.bottom() + 5}) {
        const AccessibleElement opener = innermostAt({list.left() + 5, y}, root());
        if (facts().role(opener) == ATSPI_ROLE_COMBO_BOX) return std::nullopt;
    }
    return BrowserDescription::itemAt(place);
}

/// A box does not show as text what was chosen in it, so that its name could be compared. But it tells who has named
/// it.
std::optional<ForeignText> ChromiumDescription::labelOf(const AccessibleElement& element) {
    const bool isNamedByPage = facts().role(element) == ATSPI_ROLE_COMBO_BOX &&
                               facts().attribute(element, u"explicit-name"_s) == u"true" && !isEditable(element);
    if (isNamedByPage) return facts().name(element);
    const auto label = BrowserDescription::labelOf(element);
    return label && facts().role(element) == ATSPI_ROLE_PAGE_TAB ? titleOf(element, *label) : label;
}

/// Tabs are also called by how much memory their pages take just now, but not in what is written on them.
ForeignText ChromiumDescription::titleOf(const AccessibleElement& tab, const ForeignText& label) {
    const auto written = facts().elementAt(facts().frame(tab).value_or(QRect()).center(), tab);
    const auto title = written && Roles::isText(facts().role(*written)) ? facts().name(*written) : std::nullopt;
    return title && label.asWritten().startsWith(title->asWritten()) ? *title : label;
}

std::optional<QString> ChromiumDescription::addressOf(const AccessibleElement& page) {
    const QString address = facts().documentAttribute(page, u"URI"_s);
    return address.isEmpty() ? std::nullopt : std::optional(address);
}

std::optional<AccessibleElement> ChromiumDescription::listIn(const AccessibleElement& part, QPoint clicked) {
    std::deque<AccessibleElement> parts{part};
    constexpr int mostParts = 12;  // of what pages put around their lists
    constexpr qint64 mostInside = 4;
    for (int count = 0; count < mostParts && !parts.empty(); ++count) {
        const AccessibleElement one = parts.front();
        parts.pop_front();
        const AtspiRole role = facts().role(one);
        if (Roles::isMenu(role)) return one;
        if (role == ATSPI_ROLE_LIST_BOX) {
            // What is offered where somebody types may be what was typed.
            const auto opener = facts().elementAt(clicked, root());
            if (opener && !isEditable(*opener)) KnownPrograms::noteOfferedList(one);
            return one;
        }
        if (!Roles::isClickable(role)) std::ranges::copy(childrenOf(one, mostInside), std::back_inserter(parts));
    }
    return std::nullopt;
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
