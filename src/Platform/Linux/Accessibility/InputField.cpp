#include "Platform/Linux/Accessibility/InputField.h"

#include <algorithm>

std::optional<QRect> InputField::frame() {
    // A look at some places finds what lies below thousands of elements.
    const QRect area = window_.frameOf(window_.root()).value_or(QRect());
    std::vector<QRect> seen;
    for (int fromBottom = 3; fromBottom < 70; fromBottom += 4) {
        for (const int fromLeft : {50, 25, 75}) {
            const QPoint place(area.left() + area.width() * fromLeft / 100,
                               area.bottom() - area.height() * fromBottom / 100);
            if (std::ranges::any_of(seen, [&](const QRect& field) { return field.contains(place); })) continue;
            const auto field = fieldAround(window_.innermostAt(place, window_.root()));
            const auto fieldArea = field ? window_.frameOf(*field) : std::nullopt;
            if (!fieldArea) continue;
            if (facts_.has(*field, ATSPI_STATE_FOCUSED)) return *fieldArea & area;
            seen.push_back(*fieldArea & area);
        }
    }
    return seen.empty() ? std::nullopt : std::optional(seen.front());
}

/// The paragraphs of a text that can be changed are fields themselves; the whole is meant.
std::optional<AccessibleElement> InputField::fieldAround(AccessibleElement element) {
    std::optional<AccessibleElement> field;
    while (window_.isEditable(element)) {
        field = element;
        const auto parent = facts_.parent(element);
        if (!parent || *parent == element) break;
        element = *parent;
    }
    return field;
}
