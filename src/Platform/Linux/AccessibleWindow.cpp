#include "Platform/AccessibleWindow.h"

#include "Core/Text/Regex.h"
#include "Platform/Linux/AccessibilityBus.h"
#include "Platform/Linux/ProcessStatus.h"

#include <QDBusArgument>
#include <QThread>

#include <algorithm>
#include <array>
#include <set>

using namespace Qt::StringLiterals;

namespace {

const QString accessible = u"org.a11y.atspi.Accessible"_s;
const QString component = u"org.a11y.atspi.Component"_s;
const uint desktopCoordinates = 0;

// The numbers that all programs use.
const uint passwordText = 40;
const uint webDocument = 95;
/// Frames, spreadsheets, presentations, texts, mails.
const std::set<uint> documents{82, 92, 93, 94, 96};
/// Combo boxes, labels, list items, cells, terminals, paragraphs, headings, rows, tree items, static texts.
const std::set<uint> namedByContent{11, 29, 32, 56, 60, 73, 83, 90, 91, 116};
const uint menu = 33;
const uint label = 29;
const uint staticText = 116;
/// Check boxes, check menu items, menus, menu items, tabs, buttons, radio buttons, radio menu items, toggle buttons,
/// links.
const std::set<uint> pressed{7, 8, menu, 35, 37, 43, 44, 45, 62, 88};

const quint64 active = 1ull << 1;
const quint64 editable = 1ull << 7;
const quint64 focused = 1ull << 12;
const quint64 showing = 1ull << 25;

/// Calls the function, for what may be missing in a program. Only the end of all time is passed on.
template <typename Function>
auto ifAnswered(Function function) -> std::optional<decltype(function())> {
    try {
        return function();
    } catch (const AccessibilityError& error) {
        if (error.kind() == AccessibilityError::Kind::outOfTime) throw;
        return std::nullopt;
    }
}

/// The same for what decides about the answer: a program that is silent may have more to tell.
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
      root_(findWindow(window)),
      origin_(findOrigin(window)),
      dropDownMenu_(findDropDownMenu(window)) {}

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
        return std::tuple(text(one, u"Name"_s).value_or(QString()) == window.title,
                          sharedArea(reportedFrame(one).value_or(QRect()), window.frame), states(one) & active);
    });
}

QPoint AccessibleWindow::findOrigin(const DesktopWindow& window) const {
    const auto frame = reportedFrame(root_);
    const bool isOnDesktop = !frame || !frame->topLeft().isNull();
    return isOnDesktop ? QPoint() : window.paintedArea.topLeft();
}

/// Some programs describe no window for a menu, but put its items below its title.
std::optional<QRect> AccessibleWindow::findDropDownMenu(const DesktopWindow& window) const {
    if (window.isManaged || window.frame.isEmpty()) return std::nullopt;
    const QRect described = frame(root_).value_or(window.frame);
    const bool isDescribed = sharedArea(described, described) < 2 * sharedArea(window.frame, window.frame);
    return isDescribed ? std::nullopt : std::optional(window.frame);
}

std::optional<AccessibleElement> AccessibleWindow::itemAt(QPoint place, const QRect& dropDownMenu) const {
    const AccessibleElement title = innermostAt(dropDownMenu.topLeft() + QPoint(5, -5));
    constexpr qint64 longestMenu = 60;
    if (roleNumber(title) != menu) return std::nullopt;
    for (const AccessibleElement& item : children(title, longestMenu)) {
        if (frame(item).value_or(QRect()).contains(place)) return item;
    }
    return std::nullopt;
}

/// Browsers find the text on a button and not the button.
AccessibleElement AccessibleWindow::buttonAround(const AccessibleElement& text) const {
    const auto role = roleNumber(text);
    if (role != staticText && role != label) return text;
    AccessibleElement element = text;
    constexpr int deepestText = 3;
    for (int level = 0; level < deepestText; ++level) {
        const auto parent = ifAnswered([&] { return elementIn(bus_->property(element, accessible, u"Parent"_s)); });
        if (!parent || !*parent) break;
        element = **parent;
        if (pressed.contains(roleNumber(element).value_or(0))) return element;
    }
    return text;
}

std::optional<AccessibleElement> AccessibleWindow::elementAt(QPoint place) const {
    if (dropDownMenu_) return itemAt(place, *dropDownMenu_);
    if (!frame(root_).value_or(QRect()).contains(place)) return std::nullopt;
    AccessibleElement element = innermostAt(place);
    // Browsers begin to describe a page, and to look what lies at a place of it, when they are first asked.
    const auto isUntold = [&] { return element == root_ || kind(element) == AccessibleKind::webPage; };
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
    const QPoint point = place - origin_;
    const auto answer = unlessRefused([&] {
        return bus_->ask(element, component, u"GetAccessibleAtPoint"_s, {point.x(), point.y(), desktopCoordinates});
    });
    if (auto child = answer ? elementIn(*answer) : std::nullopt) return child;
    // Elements don't find what another process shows inside them, such as the pages of some browsers.
    const auto inside = unlessRefused([&] { return bus_->children(element); });
    if (!inside || inside->empty() || inside->front().program == element.program) return std::nullopt;
    return inside->front();
}

std::vector<AccessibleElement> AccessibleWindow::children(const AccessibleElement& element, qint64 limit) const {
    auto children = ifAnswered([&] { return bus_->children(element); }).value_or(std::vector<AccessibleElement>());
    if (std::ssize(children) > limit) children.resize(static_cast<std::size_t>(std::max<qint64>(limit, 0)));
    return children;
}

std::optional<AccessibleElement> AccessibleWindow::document() const {
    const auto embedded = ifAnswered([&] { return bus_->embedded(root_); });
    return embedded && embedded->size() == 1 ? std::optional(embedded->front()) : std::nullopt;
}

std::optional<AccessibleElement> AccessibleWindow::documentInTheMiddle() const {
    const auto area = frame(root_);
    std::optional<AccessibleElement> element = area ? childAt(root_, area->center()) : std::nullopt;
    constexpr int deepest = 20;
    for (int depth = 0; element && depth < deepest; ++depth) {
        const auto known = kind(*element);
        if (known == AccessibleKind::document || known == AccessibleKind::webPage) return element;
        const auto inner = childAt(*element, area->center());
        if (inner == element) break;
        element = inner;
    }
    return std::nullopt;
}

std::optional<QRect> AccessibleWindow::inputField() const {
    // A look at some places finds what lies below thousands of elements.
    const QRect area = frame(root_).value_or(QRect());
    std::vector<QRect> seen;
    for (int fromBottom = 3; fromBottom < 70; fromBottom += 4) {
        for (const int fromLeft : {50, 25, 75}) {
            const QPoint place(area.left() + area.width() * fromLeft / 100,
                               area.bottom() - area.height() * fromBottom / 100);
            if (std::ranges::any_of(seen, [&](const QRect& field) { return field.contains(place); })) continue;
            const auto field = fieldAround(innermostAt(place));
            const auto fieldArea = field ? frame(*field) : std::nullopt;
            if (!fieldArea) continue;
            if (states(*field) & focused) return *fieldArea & area;
            seen.push_back(*fieldArea & area);
        }
    }
    return seen.empty() ? std::nullopt : std::optional(seen.front());
}

/// The paragraphs of a text that can be changed are fields themselves; the whole is meant.
std::optional<AccessibleElement> AccessibleWindow::fieldAround(AccessibleElement element) const {
    std::optional<AccessibleElement> field;
    while (states(element) & editable) {
        field = element;
        const auto parent = ifAnswered([&] { return elementIn(bus_->property(element, accessible, u"Parent"_s)); });
        if (!parent || !*parent || **parent == element) break;
        element = **parent;
    }
    return field;
}

bool AccessibleWindow::isOwn(const AccessibleElement& element) const {
    if (element.program == root_.program) return true;
    // Browsers show pages by processes of their own.
    const auto process = ifAnswered([&] { return bus_->processOf(element.program); });
    return process && isStartedBy(*process, process_);
}

std::optional<uint> AccessibleWindow::roleNumber(const AccessibleElement& element) const {
    return ifAnswered([&] { return bus_->ask(element, accessible, u"GetRole"_s).toUInt(); });
}

std::optional<AccessibleKind> AccessibleWindow::kind(const AccessibleElement& element) const {
    const auto role = roleNumber(element);
    if (!role) return std::nullopt;
    if (*role == passwordText) return AccessibleKind::password;
    if (*role == webDocument) return AccessibleKind::webPage;
    if (documents.contains(*role)) return AccessibleKind::document;
    return namedByContent.contains(*role) ? AccessibleKind::content : AccessibleKind::control;
}

std::optional<QString> AccessibleWindow::role(const AccessibleElement& element) const {
    const auto name = ifAnswered([&] { return bus_->ask(element, accessible, u"GetRoleName"_s).toString(); });
    return name && !name->isEmpty() ? name : std::nullopt;
}

std::optional<QString> AccessibleWindow::title(const AccessibleElement& element, AccessibleKind kind) const {
    const auto name = text(element, u"Name"_s);
    return name && (kind != AccessibleKind::content || isLabel(*name, element)) ? name : std::nullopt;
}

/// Compares the name with what the element shows, and forgets that at once. False when it can't be known.
bool AccessibleWindow::isLabel(const QString& name, const AccessibleElement& named) const {
    const QString text = u"org.a11y.atspi.Text"_s;
    // Browsers complain on their console about other questions than an element answers.
    const auto interfaces = ifAnswered([&] { return bus_->ask(named, accessible, u"GetInterfaces"_s).toStringList(); });
    if (!interfaces || !interfaces->contains(text)) return false;
    constexpr int longest = 1000;
    const auto length = ifAnswered([&] { return bus_->property(named, text, u"CharacterCount"_s).toInt(); });
    if (!length || *length > longest) return false;
    const auto answer = ifAnswered([&] { return bus_->ask(named, text, u"GetText"_s, {0, *length}).toString(); });
    if (!answer) return false;
    const QString shown = answer->simplified();
    const QString label = name.simplified();
    // Some programs say that a text is empty although they name it by what it shows. The place of a cell is no content.
    static const Regex place(u"^[A-Z]{1,3}[0-9]{1,7}$");
    if (shown.isEmpty()) return place.isIn(label);
    const bool hasMoreInside = shown.contains(QChar::ObjectReplacementCharacter);
    return !hasMoreInside && !label.contains(shown) && !shown.contains(label);
}

std::optional<QString> AccessibleWindow::description(const AccessibleElement& element) const {
    return text(element, u"Description"_s);
}

std::optional<QString> AccessibleWindow::identifier(const AccessibleElement& element) const {
    return text(element, u"AccessibleId"_s);
}

std::optional<QString> AccessibleWindow::text(const AccessibleElement& element, const QString& property) const {
    const auto answer = ifAnswered([&] { return bus_->property(element, accessible, property).toString(); });
    // Programs answer with an empty text where they have nothing to say.
    return answer && !answer->isEmpty() ? answer : std::nullopt;
}

std::optional<QRect> AccessibleWindow::frame(const AccessibleElement& element) const {
    const auto frame = reportedFrame(element);
    return frame ? std::optional(frame->translated(origin_)) : std::nullopt;
}

std::optional<QRect> AccessibleWindow::reportedFrame(const AccessibleElement& element) const {
    const auto answer =
        ifAnswered([&] { return bus_->ask(element, component, u"GetExtents"_s, {desktopCoordinates}); });
    if (!answer || !answer->canConvert<QDBusArgument>()) return std::nullopt;
    const auto argument = answer->value<QDBusArgument>();
    if (argument.currentSignature() != u"(iiii)") return std::nullopt;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    argument.beginStructure();
    argument >> x >> y >> width >> height;
    argument.endStructure();
    // Hidden elements say so with the smallest of all numbers, and those of closing windows with any.
    constexpr int farthest = 1 << 24;
    const auto isSomewhere = [](int number) { return number > -farthest && number < farthest; };
    const bool isPlace = std::ranges::all_of(std::array{x, y, width, height}, isSomewhere);
    return isPlace ? std::optional(QRect(x, y, width, height)) : std::nullopt;
}

QStringList AccessibleWindow::actions(const AccessibleElement& element, qint64 limit) const {
    const QString action = u"org.a11y.atspi.Action"_s;
    const auto count = ifAnswered([&] { return bus_->property(element, action, u"NActions"_s).toInt(); }).value_or(0);
    QStringList names;
    for (int index = 0; index < std::min<qint64>(count, limit); ++index) {
        // The list of all actions has them in the user's language.
        const auto name = ifAnswered([&] { return bus_->ask(element, action, u"GetName"_s, {index}).toString(); });
        if (name && !name->isEmpty()) names.push_back(*name);
    }
    return names;
}

quint64 AccessibleWindow::states(const AccessibleElement& element) const {
    const auto answer = ifAnswered([&] { return bus_->ask(element, accessible, u"GetState"_s); });
    const auto words = answer ? qdbus_cast<QList<uint>>(*answer) : QList<uint>();
    return words.value(0) | static_cast<quint64>(words.value(1)) << 32;
}

bool AccessibleWindow::isHidden(const AccessibleElement& element) const {
    const quint64 known = states(element);
    return known != 0 && !(known & showing);
}

std::optional<QString> AccessibleWindow::address(const AccessibleElement& page, AccessibleKind kind) const {
    if (kind == AccessibleKind::document) {
        // "file:///home/me/Sales%202026.ods - LibreOffice Spreadsheets"
        const QString name = text(page, u"Name"_s).value_or(QString());
        return name.startsWith(u"file:///") ? std::optional(name.section(u' ', 0, 0)) : std::nullopt;
    }
    const QString document = u"org.a11y.atspi.Document"_s;
    for (const QString& name : {u"DocURL"_s, u"URI"_s}) {
        const auto answer = ifAnswered([&] { return bus_->ask(page, document, u"GetAttributeValue"_s, {name}); });
        if (answer && !answer->toString().isEmpty()) return answer->toString();
    }
    return std::nullopt;
}
