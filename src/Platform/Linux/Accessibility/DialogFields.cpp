#include "Platform/Linux/Accessibility/DialogFields.h"

#include <algorithm>

namespace {

using Fact = ElementFacts::Fact;

bool holdsFields(AtspiRole role) {
    const bool isTab = role == ATSPI_ROLE_PAGE_TAB || role == ATSPI_ROLE_PAGE_TAB_LIST;
    const bool isAround = role == ATSPI_ROLE_SCROLL_PANE || role == ATSPI_ROLE_VIEWPORT || role == ATSPI_ROLE_ROOT_PANE;
    // What can be folded away lies in the button that does it.
    return isTab || isAround || Roles::isWindow(role) || Roles::isArea(role) || role == ATSPI_ROLE_TOGGLE_BUTTON;
}

}  // namespace

std::optional<AccessibleElement> DialogFields::withKeyboard() {
    const DesktopWindow& dialog = window_.window().shown;
    if (!dialog.isManaged || dialog.dialogOf == 0) return std::nullopt;
    // When it is just closing, the window below may have been taken for it, where drawings come and go.
    if (dialog.title.asWritten().isEmpty() || facts_.name(window_.root()) != dialog.title) return std::nullopt;
    constexpr int deepest = 25;
    constexpr std::size_t most = 300;
    std::vector<AccessibleElement> areas{window_.root()};
    for (int depth = 0; depth < deepest && !areas.empty() && areas.size() < most; ++depth) {
        std::vector<AccessibleElement> parts = shownIn(areas);
        const auto holder = std::ranges::find_if(parts, [this](const AccessibleElement& part) {
            return facts_.has(part, ATSPI_STATE_FOCUSED) && window_.isFilledOrChosen(part);
        });
        if (holder != parts.end()) return *holder;
        std::erase_if(parts, [this](const AccessibleElement& part) { return !holdsFields(facts_.role(part)); });
        areas = std::move(parts);
    }
    return std::nullopt;
}

std::vector<AccessibleElement> DialogFields::shownIn(const std::vector<AccessibleElement>& areas) {
    facts_.ask(areas, {Fact::children});
    std::vector<AccessibleElement> parts;
    for (const AccessibleElement& area : areas) {
        constexpr qint64 most = 100;
        std::ranges::move(window_.childrenOf(area, most), std::back_inserter(parts));
    }
    facts_.ask(parts, {Fact::states});
    std::erase_if(parts, [this](const AccessibleElement& part) { return !facts_.has(part, ATSPI_STATE_SHOWING); });
    facts_.ask(parts, {Fact::role});
    return parts;
}
