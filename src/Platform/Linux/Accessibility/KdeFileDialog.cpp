#include "Platform/Linux/Accessibility/KdeFileDialog.h"

#include "Core/Files/FileStatus.h"
#include "Platform/Linux/Accessibility/ShownFiles.h"

bool KdeFileDialog::names(const AccessibleElement& item) {
    const AtspiRole role = facts_.role(item);
    const bool isInList = role == ATSPI_ROLE_LIST_ITEM;
    if ((!isInList && role != ATSPI_ROLE_TABLE_CELL) || facts_.role(window_.root()) != ATSPI_ROLE_DIALOG) return false;
    const auto name = facts_.name(item);
    const auto folder = name ? folderAround(item) : std::nullopt;
    return folder && (isInList || Files::exists(*folder + u'/' + name->asWritten()));
}

/// The field lies above the files, and not far from the places.
std::optional<QString> KdeFileDialog::folderAround(const AccessibleElement& item) {
    auto area = facts_.parent(item);
    constexpr int farthest = 5;
    for (int level = 0; area && area != window_.root() && level < farthest; ++level) {
        if (facts_.role(*area) == ATSPI_ROLE_COMBO_BOX) break;  // what was typed there before
        constexpr int deepest = 3;
        if (auto folder = folderIn(*area, deepest)) return folder;
        area = facts_.parent(*area);
    }
    return std::nullopt;
}

std::optional<QString> KdeFileDialog::folderIn(const AccessibleElement& area, int depth) {
    const AtspiRole role = facts_.role(area);
    if (role == ATSPI_ROLE_COMBO_BOX) {
        return ShownFiles::folderNamedBy(facts_.name(area).value_or(QString()).asWritten());
    }
    if (depth == 0 || (role != ATSPI_ROLE_FILLER && role != ATSPI_ROLE_SPLIT_PANE)) return std::nullopt;
    constexpr qint64 mostParts = 10;
    const std::vector<AccessibleElement> parts = window_.childrenOf(area, mostParts);
    facts_.ask(parts, {ElementFacts::Fact::role});
    for (const AccessibleElement& part : parts) {
        if (auto folder = folderIn(part, depth - 1)) return folder;
    }
    return std::nullopt;
}
