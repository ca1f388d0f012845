#include "Platform/Linux/Accessibility/MailDescription.h"

#include <algorithm>

namespace {

constexpr qint64 mostParts = 20;  // beside a field

}  // namespace

std::optional<QRect> MailDescription::frameOf(const AccessibleElement& element) {
    const auto frame = WindowDescription::frameOf(element);
    return frame && element == cell_ ? frame->translated(0, error_) : frame;
}

std::optional<AccessibleElement> MailDescription::partAt(QPoint place, const AccessibleElement& element) {
    if (facts().role(element) != ATSPI_ROLE_TREE_TABLE) return WindowDescription::partAt(place, element);
    error_ = errorIn(element);
    cell_ = WindowDescription::partAt(place - QPoint(0, error_), element);
    return cell_;
}

/// There, a cell is told to lie where the header is.
int MailDescription::errorIn(const AccessibleElement& list) {
    const std::vector<std::optional<AccessibleElement>> first = facts().childrenWithGaps(list, 1);
    if (first.empty() || !first.front() || facts().role(*first.front()) != ATSPI_ROLE_TABLE_COLUMN_HEADER) return 0;
    const auto header = frameOf(*first.front());
    if (!header) return 0;  // it is hidden
    const auto found = facts().elementAt(header->center() - origin_, list);
    return found && facts().role(*found) == ATSPI_ROLE_TABLE_CELL ? header->height() : 0;
}

/// Each date has a field that is called "Date".
std::optional<ForeignText> MailDescription::labelOf(const AccessibleElement& element) {
    auto label = WindowDescription::labelOf(element);
    const auto date = label ? dateAround(element) : std::nullopt;
    return date ? ForeignText(date->asWritten() + u' ' + label->asWritten()) : label;
}

/// Such as "Birthday". The label of one that has a time, too, belongs only to the time.
std::optional<ForeignText> MailDescription::dateAround(const AccessibleElement& part) {
    const auto around = facts().parent(part);
    if (!around || facts().role(*around) != ATSPI_ROLE_FILLER || !facts().name(*around)) return std::nullopt;
    for (const AccessibleElement& other : childrenOf(*around, mostParts)) {
        if (facts().role(other) != ATSPI_ROLE_COMBO_BOX) continue;
        if (auto label = WindowDescription::labelBeside(other)) return label;
    }
    return facts().name(*around);
}

/// In the editor for contacts, a box that touches the field says what it is for, such as "Home Phone".
std::optional<ForeignText> MailDescription::labelBeside(const AccessibleElement& element) {
    if (auto label = WindowDescription::labelBeside(element)) return label;
    const auto frame = facts().role(element) == ATSPI_ROLE_TEXT ? frameOf(element) : std::nullopt;
    const auto row = frame ? facts().parent(element) : std::nullopt;
    if (!row) return std::nullopt;
    const auto touches = [&](const AccessibleElement& other) {
        const QRect box = frameOf(other).value_or(QRect());
        constexpr int widestGap = 3;
        const int gap = frame->left() - box.right();
        return box.top() == frame->top() && gap > 0 && gap <= widestGap;
    };
    const std::vector<AccessibleElement> parts = childrenOf(*row, mostParts);
    const auto box = std::ranges::find_if(parts, [&](const AccessibleElement& other) {
        return facts().role(other) == ATSPI_ROLE_COMBO_BOX && touches(other);
    });
    return box == parts.end() ? std::nullopt : facts().name(*box);
}
