#include "Platform/Linux/Accessibility/OfferedChoices.h"

#include "Platform/Linux/Accessibility/OpenedList.h"

#include <QFontDatabase>
#include <QGuiApplication>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 mostParts = 10;  // of a box
constexpr qint64 longest = 60;    // of a list from which somebody chooses

}  // namespace

OfferedChoices::Kind OfferedChoices::kindOf(const AccessibleElement& item) {
    if (const auto box = boxAround(item)) return kindIn(*box, item);
    const bool isMenuItem = !Roles::isNamedByContent(facts_.role(item));
    if (isMenuItem || !window_.window().isPopUp()) return Kind::unknown;
    // In a menu, a colour is only a picture. What can be read there may be what was typed, and can be undone.
    if (facts_.attribute(window_.root(), u"window-type"_s) == u"popup-menu") {
        return facts_.hasText(item) ? Kind::unknown : Kind::offered;
    }
    if (const auto box = boxBesidePopUp()) return kindIn(*box, item);
    return isFontOrSize(item) || isInMenus(item) ? Kind::offered : Kind::unknown;
}

OfferedChoices::Kind OfferedChoices::kindIn(const AccessibleElement& box, const AccessibleElement& item) {
    if (!canTypeIn(box)) return isShort(item) ? Kind::offered : Kind::unknown;
    return isFontOrSize(item) || isInMenus(item) ? Kind::offered : Kind::maybeTyped;
}

AccessibleElement OfferedChoices::boxMeantAt(QPoint place, const AccessibleElement& found) {
    const bool isAbove = Roles::opensList(facts_.role(found)) && !window_.window().isPopUp();
    const auto box = isAbove ? boxAround(found) : std::nullopt;
    return box && window_.frameOf(*box).value_or(QRect()).contains(place) ? *box : found;
}

/// What the program also lets the user choose in a menu is a word of its own, such as the name of a style.
bool OfferedChoices::isInMenus(const AccessibleElement& item) {
    const auto name = facts_.name(item);
    const auto isSame = [&](const AccessibleElement& other) {
        return window_.isOneOfSeveral(other) && facts_.name(other) == name;
    };
    const auto has = [&](const AccessibleElement& menu) {
        const auto parts = window_.childrenOf(menu, longest);
        const bool isWrapped = parts.size() == 1 && Roles::isMenu(facts_.role(parts.front()));
        return std::ranges::any_of(isWrapped ? window_.childrenOf(parts.front(), longest) : parts, isSame);
    };
    const auto windows = window_.window().isPopUp() ? window_.otherWindows() : std::vector{window_.root()};
    return name && std::ranges::any_of(windows, [&](const AccessibleElement& window) {
               const auto bar = OpenedList(window_).menuIn(window);
               return bar && std::ranges::any_of(window_.childrenOf(*bar, longest), has);
           });
}

/// Fonts and their sizes can be typed as well, but nobody has made them up.
bool OfferedChoices::isFontOrSize(const AccessibleElement& item) {
    static const QRegularExpression size(uR"(^\d{1,3}([.,]\d)? ?(pt|点|點|磅)$)"_s);
    const QString name = facts_.name(item).value_or(QString()).asWritten();
    const bool knowsFonts = qobject_cast<const QGuiApplication*>(QCoreApplication::instance());
    return size.match(name).hasMatch() || (knowsFonts && !name.isEmpty() && QFontDatabase::hasFamily(name));
}

std::optional<AccessibleElement> OfferedChoices::boxAround(const AccessibleElement& item) {
    auto element = facts_.parent(item);
    constexpr int deepestItem = 3;
    for (int level = 0; element && level < deepestItem; ++level) {
        if (facts_.role(*element) == ATSPI_ROLE_COMBO_BOX) return element;
        element = facts_.parent(*element);
    }
    return std::nullopt;
}

/// Some programs don't tell which box a list belongs to. But its button stays pressed while the list is open.
std::optional<AccessibleElement> OfferedChoices::boxBesidePopUp() {
    const QRect popUp = window_.window().shown.frame;
    for (const AccessibleElement& window : window_.otherWindows()) {
        for (const int y : {popUp.top() - 5, popUp.bottom() + 5}) {
            if (auto box = openedBoxAt({popUp.left() + 5, y}, window)) return box;
        }
    }
    return std::nullopt;
}

std::optional<AccessibleElement> OfferedChoices::openedBoxAt(QPoint place, const AccessibleElement& window) {
    if (!window_.frameOf(window).value_or(QRect()).contains(place)) return std::nullopt;
    const AccessibleElement opener = window_.innermostAt(place, window);
    const bool isCell = window_.mayHaveList(opener);
    auto box = isCell ? opener : isReadOnly(opener) ? facts_.parent(opener) : std::nullopt;
    // Forms and tool bars may have buttons that are pressed for another reason.
    const QRect list = window_.window().shown.frame;
    if (!box || !OpenedList::isPlaceOf(list, window_.frameOf(*box).value_or(QRect()))) return std::nullopt;
    if (isCell) return box;
    const auto isPressed = [this](const AccessibleElement& part) {
        return facts_.role(part) == ATSPI_ROLE_TOGGLE_BUTTON && facts_.has(part, ATSPI_STATE_CHECKED);
    };
    return std::ranges::any_of(window_.childrenOf(*box, mostParts), isPressed) ? box : std::nullopt;
}

/// Also when the program does not tell.
bool OfferedChoices::canTypeIn(const AccessibleElement& box) {
    if (window_.mayHaveList(box)) return false;  // only what its list has
    const auto parts = window_.childrenOf(box, mostParts);
    const auto cantType = [this](const AccessibleElement& part) { return isReadOnly(part); };
    return parts.empty() || !isReadOnly(box) || !std::ranges::all_of(parts, cantType);
}

/// False also when the program does not tell. A field that is hidden is not used.
bool OfferedChoices::isReadOnly(const AccessibleElement& element) {
    return facts_.tellsStates(element) && !(facts_.has(element, ATSPI_STATE_EDITABLE) && !facts_.isHidden(element));
}

/// Nobody offers hundreds of choices, but customers may be as many.
bool OfferedChoices::isShort(const AccessibleElement& item) {
    const auto list = facts_.parent(item);
    const auto count = list ? std::ssize(window_.childrenOf(*list, longest + 1)) : 0;
    return count > 0 && count <= longest;
}
