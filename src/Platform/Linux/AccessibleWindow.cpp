#include "Platform/AccessibleWindow.h"

#include "Platform/Linux/AccessibilityBus.h"
#include "Platform/Linux/ProcessStatus.h"

#include <QThread>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString component = u"org.a11y.atspi.Component"_s;
const uint desktopCoordinates = 0;

/// Like ifAnswered, for what decides about an answer: a program that is silent may have more to tell.
template <typename Function>
auto unlessRefused(Function function) -> std::optional<decltype(function())> {
    try {
        return function();
    } catch (const AccessibilityError& error) {
        if (error.kind() != AccessibilityError::Kind::failed) throw;
        return std::nullopt;
    }
}

qint64 sharedArea(const QRect& a, const QRect& b) {
    const QRect shared = a & b;
    return static_cast<qint64>(shared.width()) * shared.height();
}

bool isStartedBy(qint32 process, qint32 ancestor) {
    while (process > 1 && process != ancestor) process = ProcessStatus::parentOf(process);
    return process == ancestor;
}

}  // namespace

AccessibleWindow::AccessibleWindow(const DesktopWindow& window, std::chrono::milliseconds answerLimit,
                                   QDeadlineTimer deadline)
    : process_(window.processIdentifier),
      bus_(std::make_unique<AccessibilityBus>(answerLimit, deadline)),
      elements_(*bus_),
      root_(findWindow(window)) {
    const auto frame = elements_.frame(root_);
    const bool isOnDesktop = !frame || !frame->topLeft().isNull();
    if (!isOnDesktop) elements_.setOrigin(window.paintedArea.topLeft());
    dropDownMenu_ = findDropDownMenu(window);
}

AccessibleWindow::~AccessibleWindow() = default;

AccessibleElement AccessibleWindow::findWindow(const DesktopWindow& window) const {
    const auto programs = bus_->programs();
    const auto program = std::ranges::find_if(programs, [this](const AccessibleElement& one) {
        return ifAnswered([&] { return bus_->processOf(one.program); }) == process_;
    });
    if (program == programs.end()) throw AccessibilityError(AccessibilityError::Kind::nothingThere);

    const auto windows = bus_->children(*program);
    if (windows.empty()) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
    if (windows.size() == 1) return windows.front();
    // The two descriptions of a window share no identifier. Several large windows may lie at the same place, and small
    // ones such as menus have no title.
    return *std::ranges::max_element(windows, {}, [&](const AccessibleElement& one) {
        return std::tuple(elements_.name(one).value_or(QString()) == window.title,
                          sharedArea(elements_.frame(one).value_or(QRect()), window.frame), elements_.isActive(one));
    });
}

/// Some programs describe no window for a menu, but put its items below its title.
std::optional<QRect> AccessibleWindow::findDropDownMenu(const DesktopWindow& window) const {
    if (window.isManaged || window.frame.isEmpty()) return std::nullopt;
    const QRect described = elements_.frame(root_).value_or(window.frame);
    const bool isDescribed = sharedArea(described, described) < 2 * sharedArea(window.frame, window.frame);
    return isDescribed ? std::nullopt : std::optional(window.frame);
}

std::optional<AccessibleElement> AccessibleWindow::itemAt(QPoint place, const QRect& dropDownMenu) const {
    const AccessibleElement title = innermostAt(dropDownMenu.topLeft() + QPoint(5, -5));
    constexpr qint64 longestMenu = 60;
    if (!elements_.isMenu(title)) return std::nullopt;
    for (const AccessibleElement& item : elements_.children(title, longestMenu)) {
        if (elements_.frame(item).value_or(QRect()).contains(place)) return item;
    }
    return std::nullopt;
}

/// Browsers find the text on a button and not the button.
AccessibleElement AccessibleWindow::buttonAround(const AccessibleElement& text) const {
    if (!elements_.isText(text)) return text;
    AccessibleElement element = text;
    constexpr int deepestText = 3;
    for (int level = 0; level < deepestText; ++level) {
        const auto parent = elements_.parent(element);
        if (!parent) break;
        element = *parent;
        if (elements_.isClickable(element)) return element;
    }
    return text;
}

std::optional<AccessibleElement> AccessibleWindow::elementAt(QPoint place) const {
    if (dropDownMenu_) return itemAt(place, *dropDownMenu_);
    if (!elements_.frame(root_).value_or(QRect()).contains(place)) return std::nullopt;
    AccessibleElement element = innermostAt(place);
    // Browsers begin to describe a page, and to look what lies at a place of it, when they are first asked.
    const auto isUntold = [&] { return element == root_ || elements_.kind(element) == AccessibleKind::webPage; };
    for (int repetition = 0; repetition < 3 && isUntold(); ++repetition) {
        QThread::msleep(150);
        element = innermostAt(place);
    }
    return buttonAround(element);
}

AccessibleElement AccessibleWindow::innermostAt(QPoint place) const {
    AccessibleElement innermost = root_;
    constexpr int deepest = 100;
    for (int depth = 0; depth < deepest; ++depth) {
        const auto inner = childAt(innermost, place);
        if (!inner || *inner == innermost) break;
        innermost = *inner;
    }
    return innermost;
}

std::optional<AccessibleElement> AccessibleWindow::childAt(const AccessibleElement& element, QPoint place) const {
    const QPoint point = place - elements_.origin();
    const auto answer = unlessRefused([&] {
        return bus_->ask(element, component, u"GetAccessibleAtPoint"_s, {point.x(), point.y(), desktopCoordinates});
    });
    if (auto child = answer ? elementIn(*answer) : std::nullopt) return child;
    // Elements don't find what another process shows inside them, such as the pages of some browsers.
    const auto inside = unlessRefused([&] { return bus_->children(element); });
    if (!inside || inside->empty()) return std::nullopt;
    if (inside->front().program != element.program) return inside->front();
    return elements_.isTabList(element) ? pageAt(place, *inside) : std::nullopt;
}

/// Some programs find what lies on the tabs themselves, and not what lies on their pages.
std::optional<AccessibleElement> AccessibleWindow::pageAt(QPoint place,
                                                          const std::vector<AccessibleElement>& tabs) const {
    constexpr qint64 mostParts = 3;
    for (const AccessibleElement& tab : tabs) {
        for (const AccessibleElement& page : elements_.children(tab, mostParts)) {
            if (!elements_.isHidden(page) && elements_.frame(page).value_or(QRect()).contains(place)) return page;
        }
    }
    return std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::document() const {
    const auto embedded = ifAnswered([&] { return bus_->embedded(root_); });
    return embedded && embedded->size() == 1 ? std::optional(embedded->front()) : std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::documentInTheMiddle() const {
    const auto area = elements_.frame(root_);
    std::optional<AccessibleElement> element = area ? childAt(root_, area->center()) : std::nullopt;
    constexpr int deepest = 20;
    for (int depth = 0; element && depth < deepest; ++depth) {
        const auto known = elements_.kind(*element);
        if (known == AccessibleKind::document || known == AccessibleKind::webPage) return element;
        const auto inner = childAt(*element, area->center());
        if (inner == element) break;
        element = inner;
    }
    return std::nullopt;
}

std::optional<QRect> AccessibleWindow::inputField() const {
    // A look at some places finds what lies below thousands of elements.
    const QRect area = elements_.frame(root_).value_or(QRect());
    std::vector<QRect> seen;
    for (int fromBottom = 3; fromBottom < 70; fromBottom += 4) {
        for (const int fromLeft : {50, 25, 75}) {
            const QPoint place(area.left() + area.width() * fromLeft / 100,
                               area.bottom() - area.height() * fromBottom / 100);
            if (std::ranges::any_of(seen, [&](const QRect& field) { return field.contains(place); })) continue;
            const auto field = fieldAround(innermostAt(place));
            const auto fieldArea = field ? elements_.frame(*field) : std::nullopt;
            if (!fieldArea) continue;
            if (elements_.hasKeyboard(*field)) return *fieldArea & area;
            seen.push_back(*fieldArea & area);
        }
    }
    return seen.empty() ? std::nullopt : std::optional(seen.front());
}

/// The paragraphs of a text that can be changed are fields themselves; the whole is meant.
std::optional<AccessibleElement> AccessibleWindow::fieldAround(AccessibleElement element) const {
    std::optional<AccessibleElement> field;
    while (elements_.isEditable(element)) {
        field = element;
        const auto parent = elements_.parent(element);
        if (!parent || *parent == element) break;
        element = *parent;
    }
    return field;
}

bool AccessibleWindow::isOwn(const AccessibleElement& element) const {
    if (element.program == root_.program) return true;
    // Browsers show pages by processes of their own.
    const auto process = ifAnswered([&] { return bus_->processOf(element.program); });
    return process && isStartedBy(*process, process_);
}
