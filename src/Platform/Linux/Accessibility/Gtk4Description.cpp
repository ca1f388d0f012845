#include "Platform/Linux/Accessibility/Gtk4Description.h"

#include "Core/Text/Regex.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <ranges>

namespace {

using Fact = ElementFacts::Fact;

constexpr qint64 mostParts = 200;

std::optional<ForeignText> unlessType(std::optional<ForeignText> name) {
    static const Regex type(u"^[A-Z][a-z]+[A-Z][A-Za-z]*$");
    return name && type.isIn(name->asWritten()) ? std::nullopt : std::move(name);
}

}  // namespace

Gtk4Description::Gtk4Description(const FoundWindow& window, const KnownProgram& program, ElementFacts facts)
    : WindowDescription(window, program, std::move(facts)), surface_(root()) {
    const DesktopWindow& shown = window.shown;
    if (!shown.isManaged) {
        const auto bubble = bubbleOf(shown);
        if (!bubble) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
        surface_ = *bubble;
    }
    // A title bar that the desktop draws is no part of it.
    origin_ = shown.frame.bottomLeft() - this->facts().frame(surface_).value_or(QRect()).bottomLeft();
}

/// The menu, or another bubble, that has this window of its own: the one of its size.
std::optional<AccessibleElement> Gtk4Description::bubbleOf(const DesktopWindow& shown) {
    const auto isIt = [&](const AccessibleElement& part) {
        return facts().frame(part).value_or(QRect()).size() == shown.frame.size();
    };
    const std::vector<AccessibleElement> known = KnownPrograms::recall(WindowMemory::way, shown);
    if (known.size() > 1 && isIt(known.back())) return known.back();
    std::deque<AccessibleElement> parts{root()};
    for (; !parts.empty(); parts.pop_front()) {
        const std::vector<AccessibleElement> inside = childrenOf(parts.front(), mostParts);
        facts().ask(inside, {Fact::frame});
        const auto bubble = std::ranges::find_if(inside, isIt);
        if (bubble != inside.end()) {
            KnownPrograms::note(WindowMemory::way, shown, {root(), *bubble});
            return *bubble;
        }
        std::ranges::copy(inside, std::back_inserter(parts));
    }
    return std::nullopt;
}

std::optional<AccessibleElement> Gtk4Description::elementAt(QPoint place) {
    const auto find = [&] { return facts().elementAt(place - origin_, surface_); };
    const auto findIn = [&](std::vector<AccessibleElement> level) {
        const std::vector<AccessibleElement> buttons = comeTo(place, std::move(level));
        auto part = find();
        // The picture on a button may stay unknown.
        return !part && buttons.size() == 1 ? std::optional(buttons.front()) : std::move(part);
    };
    auto found = find();
    if (const auto part = found ? std::nullopt : knownPart(place)) found = findIn({*part});
    if (!found) found = findIn(childrenOf(surface_, mostParts));
    if (found && isBesideItems(place, *found)) found = facts().parent(*found);
    return found ? std::optional(wholeAround(*found)) : std::nullopt;
}

/// There, a list or a table is an area like the one that it lies in: nothing to click on.
bool Gtk4Description::isBesideItems(QPoint place, const AccessibleElement& list) {
    const AtspiRole role = facts().role(list);
    if (role != ATSPI_ROLE_LIST && !Roles::isTable(role)) return false;
    const std::vector<AccessibleElement> items = childrenOf(list, mostParts);
    facts().ask(items, {Fact::frame});
    const bool areAll = !items.empty() && std::ssize(items) < mostParts;
    return areAll && std::ranges::all_of(items, [&](const AccessibleElement& item) {
               const auto frame = frameOf(item);
               return frame && !frame->contains(place);
           });
}

/// The list or the bar with buttons to which a look has last come: most go to the same one as those before. The whole
/// way is long, and takes as many pictures of a program that is drawing.
std::optional<AccessibleElement> Gtk4Description::knownPart(QPoint place) {
    std::vector<AccessibleElement> parts = KnownPrograms::recall(WindowMemory::tools, window().shown);
    const std::vector<AccessibleElement> way = KnownPrograms::recall(WindowMemory::way, window().shown);
    if (way.size() > 1 && way.back() != surface_) parts.push_back(way.back());
    facts().ask(parts, {Fact::frame});
    const auto here = std::ranges::find_if(
        parts, [&](const AccessibleElement& part) { return frameOf(part).value_or(QRect()).contains(place); });
    return here == parts.end() ? std::nullopt : std::optional(*here);
}

/// Much lower than its window.
bool Gtk4Description::isBar(const QRect& area) const {
    constexpr int leastRatio = 5;
    return !area.isEmpty() && area.height() * leastRatio < window().shown.frame.height();
}

/// Those that may lie there. Items are in the order in which people read: so some of them tell between which ones it
/// is.
std::vector<AccessibleElement> Gtk4Description::partsAt(QPoint place, std::vector<AccessibleElement> parts) {
    const auto isElsewhere = [&](const AccessibleElement& one) {
        const auto frame = frameOf(one);
        return frame && !frame->contains(place);
    };
    const auto isBefore = [&](const AccessibleElement& one) {
        const QRect frame = frameOf(one).value_or(QRect());
        return frame.bottom() < place.y() || (frame.top() <= place.y() && frame.right() < place.x());
    };
    if (Roles::isItem(facts().role(parts.front()))) {
        const auto step = static_cast<std::ptrdiff_t>(std::sqrt(parts.size()));
        std::vector<AccessibleElement> some;
        for (std::ptrdiff_t index = 0; index < std::ssize(parts); index += step) some.push_back(parts[index]);
        facts().ask(some, {Fact::frame});
        const auto next = std::ranges::find_if_not(some, isBefore) - some.begin();
        const auto begin = parts.begin() + std::max<std::ptrdiff_t>(next - 1, 0) * step;
        const std::vector<AccessibleElement> near(begin, parts.begin() + std::min(next * step + 1, std::ssize(parts)));
        facts().ask(near, {Fact::frame});
        const auto here = std::ranges::find_if_not(near, isElsewhere);
        if (here != near.end() && frameOf(*here)) return {*here};
    }
    facts().ask(parts, {Fact::frame});
    std::erase_if(parts, isElsewhere);
    return parts;
}

bool Gtk4Description::isIn(const AccessibleElement& outer, const AccessibleElement& element) {
    auto around = facts().parent(element);
    while (around && around != outer && around != surface_) around = facts().parent(*around);
    return around == outer;
}

/// From the elements of this level down. Returns the buttons that are there, as some may be covered. Asks for a whole
/// level at a time: there are many, and a program may be drawing all the while because the pointer has just come to a
/// file.
std::vector<AccessibleElement> Gtk4Description::comeTo(QPoint place, std::vector<AccessibleElement> level) {
    const bool isSure = window().shown.isManaged && !KnownPrograms::recall(WindowMemory::way, window().shown).empty();
    std::vector<AccessibleElement> buttons;
    bool isInBar = false;
    while (!level.empty()) {
        constexpr std::size_t few = 4;
        if (level.size() > few) level = partsAt(place, std::move(level));
        facts().ask(level, {Fact::role, Fact::frame, Fact::children});
        std::vector<AccessibleElement> inside;
        for (const AccessibleElement& element : level) {
            const AtspiRole role = facts().role(element);
            if (Roles::isMenu(role)) continue;  // in a window of its own
            const auto frame = frameOf(element);
            if (frame && !frame->contains(place)) continue;  // some have no place of their own
            // The parts of a file do nothing of their own.
            if (program().isFileManager && frame && role == ATSPI_ROLE_TABLE_CELL) return {element};
            const std::vector<AccessibleElement> parts = childrenOf(element, mostParts);
            if (isSure && frame && Roles::isLong(role))
                KnownPrograms::note(WindowMemory::way, window().shown, {root(), element});
            if (isSure && frame && !isInBar && isBar(*frame)) {
                KnownPrograms::note(WindowMemory::tools, window().shown, {element});
                isInBar = true;
            }
            if (Roles::isClickable(role)) {
                std::erase_if(buttons, [&](const AccessibleElement& button) { return isIn(button, element); });
                buttons.push_back(element);
            }
            std::ranges::copy(parts, std::back_inserter(inside));
        }
        level = std::move(inside);
    }
    return buttons;
}

AccessibleElement Gtk4Description::wholeAround(const AccessibleElement& part) {
    if (isEditable(part)) return part;
    std::optional<AccessibleElement> element = part;
    constexpr int deepestPart = 8;
    for (int level = 0; element && level < deepestPart; ++level) {
        auto outer = facts().parent(*element);
        const bool isInItem = outer && Roles::isItem(facts().role(*outer));
        const AtspiRole role = facts().role(*element);
        if (Roles::isClickable(role) || (Roles::isItem(role) && !isInItem)) return *element;
        element = std::move(outer);
    }
    return part;
}

/// What a program was too busy to tell before the button was released: a press selects what it meets.
std::optional<AccessibleElement> Gtk4Description::pressedItem(QPoint place) {
    const auto item = program().isFileManager ? elementAt(place) : std::nullopt;
    const bool isIt = item && Roles::isItem(facts().role(*item)) && facts().has(*item, ATSPI_STATE_SELECTED);
    return isIt ? item : std::nullopt;
}

/// File managers show a file in a cell as something that has its name. A text there may be data. Of a button, GTK tells
/// the text twice, once with the mark of the underlined letter.
std::optional<ForeignText> Gtk4Description::nameOf(const AccessibleElement& element) {
    const AtspiRole role = facts().role(element);
    const auto parts = childrenOf(element, 2);
    const auto part = parts.size() == 1 ? std::optional(parts.front()) : std::nullopt;
    const bool isText = part && Roles::isText(facts().role(*part));
    if (role == ATSPI_ROLE_TABLE_CELL) return part && !isText ? unlessType(facts().name(*part)) : std::nullopt;
    return unlessType(isText && Roles::isClickable(role) ? facts().name(*part) : labelOf(element));
}
