#include "Platform/Linux/Accessibility/UnlistedMenus.h"

#include <QDeadlineTimer>

#include <algorithm>
#include <map>
#include <mutex>
#include <ranges>
#include <set>

using namespace Qt::StringLiterals;

namespace {

const QString folder = u"/org/a11y/atspi/accessible/"_s;

/// A menu that was read before. What is told of its items holds for each menu that looks the same.
struct KnownMenu {
    struct Item {
        QRect area;  ///< in the menu; empty for one that is hidden, or for which no place was found
        std::optional<QString> name;

        bool operator==(const Item&) const = default;
    };
    QSize size;
    std::vector<Item> items;

    bool mayBe(const KnownMenu& other) const {
        const auto isSame = [](const Item& one, const Item& two) { return !one.name || one == two; };
        return size == other.size && std::ranges::equal(items, other.items, isSame);
    }
};

/// Finds places for the items that don't tell where they are in this menu: they fill the room between the others, each
/// as high as an item is.
void findPlaces(const std::vector<KnownMenu::Item*>& shown, QSize menu, int height) {
    const auto isLost = [](const KnownMenu::Item* item) { return item->area.isEmpty(); };
    for (auto begin = std::ranges::find_if(shown, isLost); begin != shown.end();) {
        const auto end = std::find_if_not(begin, shown.end(), isLost);
        const bool isFirst = begin == shown.begin();
        const bool isLast = end == shown.end();
        const int top = isFirst ? 0 : (*std::prev(begin))->area.bottom() + 1;
        const int bottom = isLast ? menu.height() : (*end)->area.top();
        const int border = bottom - top - static_cast<int>(end - begin) * height;
        const bool fits = border == 0 || (border > 0 && border < height && (isFirst || isLast));
        int next = top + (isFirst ? border / (isLast ? 2 : 1) : 0);
        for (auto item = begin; fits && item != end; ++item, next += height) {
            (*item)->area = {0, next, menu.width(), height};
        }
        begin = std::find_if(end, shown.end(), isLost);
    }
}

/// What the programs have told until now.
struct Told {
    std::set<AccessibleElement> windows;        ///< whose menu bars were read
    std::set<uint> numbers;                     ///< the newest ones
    std::vector<AccessibleElement> foundMenus;  ///< the last ones; some programs open the same ones again
    QRect lastArea;
    quint32 lastWindow = 0;
    std::optional<KnownMenu> openMenu;  ///< what that window shows
    QDeadlineTimer untilReopened;       ///< until when nobody can have closed it and opened it with other items
    std::vector<KnownMenu> menus;

    void noteFound(const AccessibleElement& menu) {
        std::erase(foundMenus, menu);
        constexpr std::size_t most = 3;
        if (foundMenus.size() == most) foundMenus.pop_back();
        foundMenus.insert(foundMenus.begin(), menu);
    }
};

class ToldByPrograms {
  public:
    template <typename Function>
    auto with(const QString& program, Function function) {
        const std::scoped_lock lock(mutex_);
        return function(byProgram_[program]);
    }

  private:
    std::mutex mutex_;
    std::map<QString, Told> byProgram_;
};

ToldByPrograms& toldByPrograms() {
    static ToldByPrograms told;
    return told;
}

/// Once its menu has closed, Qt describes an item no more, although the next menu may have the same one.
std::optional<QString> rememberedName(const QString& program, const KnownMenu& menu, QPoint place) {
    return toldByPrograms().with(program, [&](Told& told) {
        std::set<std::optional<QString>> names;
        for (const KnownMenu& known : told.menus) {
            if (!menu.mayBe(known)) continue;
            const auto item =
                std::ranges::find_if(known.items, [&](const KnownMenu::Item& one) { return one.area.contains(place); });
            names.insert(item == known.items.end() ? std::nullopt : item->name);
        }
        return names.size() == 1 ? *names.begin() : std::nullopt;
    });
}

}  // namespace

void UnlistedMenus::noteNamed(const AccessibleElement& element) {
    bool isNumber = false;
    const uint number = element.path.sliced(element.path.lastIndexOf(u'/') + 1).toUInt(&isNumber);
    if (!isNumber) return;
    toldByPrograms().with(element.program, [number](Told& told) {
        told.numbers.insert(number);
        constexpr std::size_t most = 5000;
        if (told.numbers.size() > most) told.numbers.erase(told.numbers.begin());
    });
}

void UnlistedMenus::keepNames(const AccessibleElement& window) {
    const auto isNew = [&window](Told& told) { return told.windows.insert(window).second; };
    if (!toldByPrograms().with(program_, isNew)) return;
    const auto partsOf = [this](const std::vector<AccessibleElement>& elements) {
        using Fact = ElementFacts::Fact;
        facts_.ask(elements, {Fact::role, Fact::childCount, Fact::children});
        constexpr qint64 most = 100;
        std::vector<AccessibleElement> parts;
        for (const AccessibleElement& element : elements) {
            std::ranges::copy(facts_.children(element, most), std::back_inserter(parts));
        }
        return parts;
    };
    std::vector<AccessibleElement> bars = partsOf({window});
    facts_.ask(bars, {ElementFacts::Fact::role});
    std::erase_if(bars, [this](const AccessibleElement& one) { return facts_.role(one) != ATSPI_ROLE_MENU_BAR; });
    const std::vector<AccessibleElement> menus = partsOf(partsOf(bars));
    partsOf(menus);
}

std::optional<QString> UnlistedMenus::itemAt(QPoint place, const DesktopWindow& window) {
    const QRect area = window.frame;
    const QPoint inside = place - area.topLeft();
    const auto isHere = [&](const KnownMenu::Item& one) { return one.name && one.area.contains(inside); };
    const auto nameIn = [&](const KnownMenu& menu) {
        const auto item = std::ranges::find_if(menu.items, isHere);
        return item == menu.items.end() ? rememberedName(program_, menu, inside) : item->name;
    };
    const auto openMenu = toldByPrograms().with(program_, [&](const Told& told) {
        const bool isSame = told.lastWindow == window.id && told.lastArea == area && !told.untilReopened.hasExpired();
        return isSame ? told.openMenu : std::nullopt;
    });
    if (openMenu) return nameIn(*openMenu).value_or(QString());

    const auto menu = menuIn(area);
    if (!menu) return std::nullopt;
    constexpr int longest = 60;
    const auto items = facts_.childrenWithGaps(*menu, longest);
    KnownMenu known{.size = area.size(), .items{items.size()}};
    std::vector<KnownMenu::Item*> shown;
    int height = 0;
    for (std::size_t index = 0; index < items.size(); ++index) {
        KnownMenu::Item& told = known.items[index];
        const auto& item = items[index];
        const QRect frame = item ? facts_.frame(*item).value_or(QRect()) : QRect();
        if (!item || !frame.isEmpty()) shown.push_back(&told);
        if (!item) continue;
        height = std::max(height, frame.height());
        if (area.contains(frame)) told.area = frame.translated(-area.topLeft());
        // After the name, some programs write the key that does the same.
        told.name = facts_.name(*item).value_or(QString()).asWritten().section(u'\t', 0, 0);
    }
    findPlaces(shown, area.size(), height);
    const auto name = nameIn(known);
    toldByPrograms().with(program_, [&](Told& told) {
        told.noteFound(*menu);
        told.lastArea = area;
        told.lastWindow = window.id;
        told.openMenu = known;
        told.untilReopened.setRemainingTime(3000);
        const bool isWhole = std::ranges::all_of(known.items, [](const auto& one) { return one.name.has_value(); });
        constexpr std::size_t most = 50;
        if (!isWhole || std::ranges::any_of(told.menus, [&](const KnownMenu& one) { return known.mayBe(one); })) return;
        if (told.menus.size() == most) told.menus.erase(told.menus.begin());
        told.menus.push_back(std::move(known));
    });
    return name.value_or(QString());
}

AccessibleElement UnlistedMenus::unlistedItem() {
    using Fact = ElementFacts::Fact;
    const AccessibleElement item{program_, folder + u"null"_s};
    facts_.assume(item, Fact::role, ATSPI_ROLE_MENU_ITEM);
    facts_.assume(item, Fact::interfaces, QStringList());
    // Its program must not be asked about what it has never described.
    for (const Fact fact : {Fact::description, Fact::identifier, Fact::frame, Fact::parent}) {
        facts_.assume(item, fact, {});
    }
    return item;
}

bool UnlistedMenus::isMenuIn(QRect area, const AccessibleElement& element) {
    return Roles::isMenu(facts_.role(element)) && facts_.frame(element) == area;
}

/// The next element that is described gets a number that was free: if it is a spreadsheet, the program ends when it is
/// taken for something unknown, all of whose parts can be listed.
bool UnlistedMenus::isThere(const AccessibleElement& element) {
    if (facts_.isTold(element)) return true;
    facts_.forget(element, ElementFacts::Fact::role);
    return false;
}

std::optional<AccessibleElement> UnlistedMenus::menuIn(QRect area) {
    const auto [named, foundMenus] =
        toldByPrograms().with(program_, [](const Told& told) { return std::pair(told.numbers, told.foundMenus); });
    if (named.empty()) return std::nullopt;
    const auto elementOf = [&](uint number) { return AccessibleElement{program_, folder + QString::number(number)}; };
    for (const AccessibleElement& menu : foundMenus) {
        if (isMenuIn(area, menu)) return menu;
    }

    const uint newest = *named.rbegin();
    constexpr uint mostMissing = 100;  // what has gone leaves its number behind
    constexpr uint mostAtOnce = 300;   // the next look goes on from there
    for (uint number = newest + 1, last = newest; number <= std::min(last + mostMissing, newest + mostAtOnce);
         ++number) {
        const AccessibleElement element = elementOf(number);
        if (isMenuIn(area, element)) return element;
        if (!isThere(element)) continue;
        last = number;
        if (!Roles::isMenu(facts_.role(element))) noteNamed(element);
    }
    // Other questions may have been answered since it opened; or it has the number of something that has just gone.
    constexpr uint mostReused = 20;
    constexpr int mostUnnamed = 20;
    int count = 0;
    for (uint number = newest; number > *named.begin() && count < mostUnnamed; --number) {
        const bool isUnnamed = !named.contains(number);
        if (!isUnnamed && newest - number >= mostReused) continue;
        if (isUnnamed) ++count;
        const AccessibleElement element = elementOf(number);
        if (isMenuIn(area, element)) return element;
        if (!isThere(element)) noteNamed(element);  // it has gone for good: programs complain when asked again
    }
    return std::nullopt;
}
