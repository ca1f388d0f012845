#include "Platform/AccessibleWindow.h"

#include "Platform/InstalledApplications.h"
#include "Platform/Linux/Accessibility/KnownPrograms.h"
#include "Platform/Linux/AccessibilityBus.h"
#include "Platform/Linux/AccessibleChoices.h"
#include "Platform/Linux/AccessibleCursor.h"
#include "Platform/Linux/AccessibleFolder.h"
#include "Platform/Linux/AccessiblePopUp.h"
#include "Platform/Linux/AccessibleWidgets.h"
#include "Platform/Linux/ApplicationIdentities.h"
#include "Platform/Linux/ProcessStatus.h"
#include "Platform/Linux/UnlistedMenus.h"

#include <QThread>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

qint64 sharedArea(const QRect& a, const QRect& b) {
    const QRect shared = a & b;
    return static_cast<qint64>(shared.width()) * shared.height();
}

/// A shadow or a border makes little difference.
bool isAlike(const QRect& a, const QRect& b) {
    const QRect both = a | b;
    return 2 * sharedArea(a, b) > sharedArea(both, both);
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
      places_(std::make_unique<AccessiblePlaces>(*bus_, elements_)),
      root_(findWindow(window)) {
    if (elements_.isOfGtk4(root_)) {
        findWidgets(window);
        return;
    }
    const bool isPopUp = !window.isManaged && !window.frame.isEmpty();
    const bool isDescribed = !isPopUp || isPopUpItself(root_, window.frame);
    const auto popUp = isPopUp && isDescribed ? std::optional(window.frame) : std::nullopt;
    if (places_->areNested(root_)) {
        KnownPrograms::noteOfficeUnderKde(process_);
        elements_.setNested(root_, isDescribed ? window.frame : QRect());
    }
    choices_ = std::make_unique<AccessibleChoices>(root_, popUp, elements_, *places_);
    if (!isDescribed) {
        popUp_ = std::make_unique<AccessiblePopUp>(window.frame, root_, elements_, *places_);
        return;
    }
    const auto frame = elements_.frame(root_);
    const bool isOnDesktop = !frame || !frame->topLeft().isNull();
    if (!isOnDesktop) origin_ = window.paintedArea.topLeft();
    elements_.setOrigin(origin_);
}

AccessibleWindow::~AccessibleWindow() = default;

void AccessibleWindow::findWidgets(const DesktopWindow& window) {
    elements_.setGtk4();
    AccessibleElement surface = root_;
    if (!window.isManaged) {
        const auto bubble = AccessibleWidgets(root_, elements_, *places_).bubbleOf(window.frame.size());
        if (!bubble) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
        surface = *bubble;
    }
    // A title bar that the desktop draws is no part of it.
    origin_ = window.frame.bottomLeft() - elements_.frame(surface).value_or(QRect()).bottomLeft();
    elements_.setOrigin(origin_);
    widgets_ = std::make_unique<AccessibleWidgets>(std::move(surface), elements_, *places_);
}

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
    // ones such as menus have no title, or the name of the program.
    const auto fit = [&](const AccessibleElement& one) {
        const QRect frame = elements_.frame(one).value_or(QRect());
        const qint64 shared = sharedArea(frame, window.frame);
        const bool isActive = elements_.isActive(one);
        if (!window.isManaged) {
            return std::tuple(isPopUpItself(one, window.frame) ? 1 + shared : 0, isActive, qint64{shared > 0}, false);
        }
        const bool isNamed = elements_.name(one).value_or(ForeignText()) == window.title;
        return std::tuple(qint64{isNamed}, shared > 0, 2 * shared - sharedArea(frame, frame), isActive);
    };
    std::vector<decltype(fit(windows.front()))> fits;  // each window is asked once: some programs have dozens
    std::ranges::transform(windows, std::back_inserter(fits), fit);
    const auto best = std::ranges::max_element(fits);
    // Two windows of the same folder may lie at the same place, and while a menu is open, neither is active.
    const bool isSure = !window.isManaged || std::ranges::count(fits, *best) == 1;
    if (!isSure) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
    return windows.at(static_cast<std::size_t>(best - fits.begin()));
}

/// Many programs describe no window for a menu or a list, or an empty one.
bool AccessibleWindow::isPopUpItself(const AccessibleElement& window, const QRect& popUp) const {
    QRect frame = elements_.frame(window).value_or(QRect());
    // Perhaps it does not know where it is, or counts from the window below.
    if (frame.topLeft().isNull() || frame.size() == popUp.size()) frame.moveTo(popUp.topLeft());
    if (!isAlike(frame, popUp) || elements_.children(window, 1).empty()) return false;
    // The list of a box is described there.
    const auto around = elements_.parent(window);
    return !around || !elements_.isComboBox(*around);
}

std::optional<ForeignText> AccessibleWindow::title(const AccessibleElement& element, AccessibleKind kind) const {
    if (widgets_) return widgets_->title(element, kind);
    if (unlistedItem_) return ForeignText(*unlistedItem_);
    using Choice = AccessibleChoices::Kind;
    const auto choice = elements_.isItem(element) ? choices_->kind(element) : Choice::unknown;
    if (choice == Choice::maybeTyped) return std::nullopt;
    if (choice == Choice::offered) return elements_.name(element);
    if (isFile(element)) return nameOfFile(element);
    if (auto title = elements_.title(element, kind)) return title;
    const bool isField = kind == AccessibleKind::control || elements_.isComboBox(element);
    if (auto label = isField ? elements_.labelBeside(element) : std::nullopt) return label;
    // Pages make buttons of anything.
    return elements_.isClickArea(element) ? elements_.caption(element) : std::nullopt;
}

bool AccessibleWindow::isFileManager() const {
    return InstalledApplications::isFileManager(ProcessFacts::of(process_).executable);
}

bool AccessibleWindow::showsFiles() const { return isFileManager() || elements_.isFileChooser(root_); }

/// Or a folder. Where a file manager shows texts beside it, such as its size, any of them may have been found.
bool AccessibleWindow::isFile(const AccessibleElement& item) const {
    return elements_.isItem(item) && elements_.kind(item) == AccessibleKind::content && !elements_.hasText(item) &&
           showsFiles();
}

std::optional<ForeignText> AccessibleWindow::nameOfFile(const AccessibleElement& item) const {
    if (auto name = elements_.name(item)) return name;
    // Its symbol and its name may be parts of their own, some of them hidden. Beside them stands when it was changed.
    std::optional<ForeignText> onlyName;
    bool hasSymbol = false;
    constexpr qint64 mostParts = 10;
    for (const AccessibleElement& part : elements_.children(item, mostParts)) {
        auto name = elements_.name(part);
        if (name && onlyName && name != onlyName) return std::nullopt;
        if (name) onlyName = std::move(name);
        hasSymbol = hasSymbol || !elements_.hasText(part);
    }
    return hasSymbol ? onlyName : std::nullopt;
}

/// Some file managers tell of no icons, but of the view that they lie in. In a list, a file has a cell whose parts are
/// its symbol and its name; what stands beside that, such as its size, was not meant.
AccessibleElement AccessibleWindow::fileOrView(const AccessibleElement& element) const {
    const auto outer = elements_.parent(element);
    if (!outer) return element;
    if (elements_.isFileView(*outer)) return *outer;
    if (!elements_.isCell(element)) return element;
    if (elements_.isCell(*outer)) return showsFiles() ? *outer : element;
    const auto view = elements_.hasText(element) ? elements_.parent(*outer) : std::nullopt;
    return view && elements_.isFileView(*view) ? *view : element;
}

std::optional<QString> AccessibleWindow::pressedFile() const {
    return isFileManager() ? AccessibleFolder(root_, elements_).selectedFile() : std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::pressedItem(QPoint place) {
    const auto item = widgets_ && isFileManager() ? elementAt(place) : std::nullopt;
    return item && elements_.isItem(*item) && elements_.isSelected(*item) ? item : std::nullopt;
}

/// Browsers find the text on a button and not the button.
AccessibleElement AccessibleWindow::buttonAround(const AccessibleElement& text, QPoint place) const {
    if (elements_.isText(text) ? elements_.isClickArea(text) : !elements_.isInClickArea(text)) return text;
    AccessibleElement element = text;
    constexpr int deepestText = 3;
    for (int level = 0; level < deepestText; ++level) {
        const auto parent = elements_.parent(element);
        if (!parent || elements_.kind(*parent) == AccessibleKind::webPage)
            break;  // browsers are no part of their pages
        element = *parent;
        const bool isHere = elements_.frame(element).value_or(QRect()).contains(place);  // and not a tab above its page
        if (isHere && (elements_.isClickable(element) || elements_.isClickArea(element))) return element;
    }
    return text;
}

std::optional<AccessibleElement> AccessibleWindow::elementAt(QPoint place) {
    if (widgets_) return widgets_->elementAt(place);
    if (popUp_) {
        unlistedItem_ = UnlistedMenus(*bus_).itemAt(place, popUp_->frame(), root_.program);
        return unlistedItem_ ? elements_.unlistedMenuItem(root_.program) : popUp_->itemAt(place);
    }
    elements_.setOrigin(origin_);
    if (!elements_.frame(root_).value_or(QRect()).contains(place)) return std::nullopt;
    if (const auto bubble = bubbleAt(place)) return buttonAround(places_->innermostAt(place, *bubble), place);
    const AccessibleElement contents = contentsAt(place);
    AccessibleElement element = places_->innermostAt(place, contents);
    // Browsers begin to describe a page, and to look what lies at a place of it, when they are first asked.
    const auto isUntold = [&] { return element == root_ || elements_.kind(element) == AccessibleKind::webPage; };
    for (int repetition = 0; repetition < 3 && isUntold(); ++repetition) {
        QThread::msleep(150);
        element = places_->innermostAt(place, contents);
    }
    element = buttonAround(element, place);
    if (auto control = elements_.controlOf(element)) return control;
    const AccessibleElement meant = fileOrView(element);
    return meant == element ? choices_->elementMeantAt(place, element) : meant;
}

/// All of the window, or what lies below the menu bar of an office program: that takes no account of the bar.
AccessibleElement AccessibleWindow::contentsAt(QPoint place) {
    const auto inside = elements_.children(root_, 1);
    const auto parts = inside.empty() ? inside : elements_.children(inside.front(), 3);
    const auto contents = parts.size() == 2 ? elements_.children(parts.back(), 1) : parts;
    if (parts.size() != 2 || contents.empty() || !elements_.isRootPane(contents.front())) return root_;
    const QRect shown = elements_.frame(parts.back()).value_or(QRect());
    const QRect told = elements_.frame(contents.front()).value_or(shown);
    if (!shown.contains(place) || told.size() != shown.size()) return root_;
    elements_.setOrigin(origin_ + shown.topLeft() - told.topLeft());
    return contents.front();
}

/// A menu or a calendar that lies over the window's contents; some programs find what is below it.
std::optional<AccessibleElement> AccessibleWindow::bubbleAt(QPoint place) const {
    constexpr qint64 mostParts = 30;
    for (const AccessibleElement& part : elements_.children(root_, mostParts)) {
        const bool isBubble = elements_.isModal(part) && !elements_.isHidden(part);
        if (isBubble && elements_.frame(part).value_or(QRect()).contains(place)) return part;
    }
    return std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::document() const {
    const auto embedded = ifAnswered([&] { return bus_->related(root_, AccessibilityBus::Relation::embeds); });
    return embedded && embedded->size() == 1 ? std::optional(embedded->front()) : std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::documentInTheMiddle() const {
    const auto area = elements_.frame(root_);
    std::optional<AccessibleElement> element = area ? places_->childAt(area->center(), root_) : std::nullopt;
    constexpr int deepest = 20;
    for (int depth = 0; element && depth < deepest; ++depth) {
        const auto known = elements_.kind(*element);
        if (known == AccessibleKind::document || known == AccessibleKind::webPage) return element;
        const auto inner = places_->childAt(area->center(), *element);
        if (inner == element) break;
        element = inner;
    }
    return std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::cellWithKeyboard(const QString& near) const {
    const auto sheet = elements_.areNested() ? documentInTheMiddle() : std::nullopt;
    return sheet ? AccessibleCursor(*bus_, elements_).cellNear(near, *sheet) : std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::itemWithKeyboard() const {
    std::vector<AccessibleElement> parts{root_};
    constexpr int deepest = 6;
    for (int depth = 0; depth < deepest && parts.size() == 1 && !elements_.isList(parts.front()); ++depth) {
        parts = elements_.children(parts.front(), 2);
    }
    if (parts.size() != 1 || !elements_.isList(parts.front())) return std::nullopt;
    constexpr qint64 longest = 60;
    const auto items = elements_.children(parts.front(), longest);
    const auto item =
        std::ranges::find_if(items, [this](const AccessibleElement& one) { return elements_.hasKeyboard(one); });
    return item == items.end() ? std::nullopt : std::optional(*item);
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
            const auto field = fieldAround(places_->innermostAt(place, root_));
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
