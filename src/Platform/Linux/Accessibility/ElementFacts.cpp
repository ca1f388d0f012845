#include "Platform/Linux/Accessibility/ElementFacts.h"

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

const QString accessible = u"org.a11y.atspi.Accessible"_s;
const QString action = u"org.a11y.atspi.Action"_s;
const QString component = u"org.a11y.atspi.Component"_s;
const QString texts = u"org.a11y.atspi.Text"_s;

std::optional<QRect> frameIn(const QVariant& answer) {
    const auto extents = argumentIn(answer, u"(iiii)"_s);
    if (!extents) return std::nullopt;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    extents->beginStructure();
    *extents >> x >> y >> width >> height;
    extents->endStructure();
    // Hidden elements say so with the smallest of all numbers, and those of closing windows with any.
    constexpr int farthest = 1 << 24;
    const auto isSomewhere = [](int number) { return number > -farthest && number < farthest; };
    const bool isPlace = std::ranges::all_of(std::array{x, y, width, height}, isSomewhere);
    return isPlace ? std::optional(QRect(x, y, width, height)) : std::nullopt;
}

quint64 statesIn(const QVariant& answer) {
    const auto numbers = argumentIn(answer, u"au"_s);
    const auto words = numbers ? qdbus_cast<QList<uint>>(*numbers) : QList<uint>();
    return words.value(0) | static_cast<quint64>(words.value(1)) << 32;
}

bool isIn(quint64 states, AtspiStateType state) { return states >> state & 1; }

}  // namespace

AccessibilityBus::Question ElementFacts::questionFor(const AccessibleElement& element, Fact fact) const {
    const auto property = [&](const QString& name) { return AccessibilityBus::propertyOf(element, accessible, name); };
    switch (fact) {
        case Fact::role:
            return {element, accessible, u"GetRole"_s};
        case Fact::states:
            return {element, accessible, u"GetState"_s};
        case Fact::name:
            return property(u"Name"_s);
        case Fact::description:
            return property(u"Description"_s);
        case Fact::identifier:
            return property(u"AccessibleId"_s);
        case Fact::frame:
            return {element, component, u"GetExtents"_s, {static_cast<uint>(places_)}};
        case Fact::parent:
            return property(u"Parent"_s);
        case Fact::childCount:
            return property(u"ChildCount"_s);
        case Fact::children:
            return {element, accessible, u"GetChildren"_s};
        case Fact::interfaces:
            return {element, accessible, u"GetInterfaces"_s};
        case Fact::attributes:
            return {element, accessible, u"GetAttributes"_s};
        case Fact::relations:
            return {element, accessible, u"GetRelationSet"_s};
    }
    Q_UNREACHABLE();
}

void ElementFacts::ask(const std::vector<AccessibleElement>& elements, const std::vector<Fact>& facts) {
    std::vector<std::pair<AccessibleElement, Fact>> unknown;
    std::vector<AccessibilityBus::Question> questions;
    for (const AccessibleElement& element : elements) {
        for (const Fact fact : facts) {
            if (told_.contains({element, fact})) continue;
            if (fact == Fact::frame && !hasPlace(element)) {
                told_[{element, fact}] = {};
                continue;
            }
            unknown.emplace_back(element, fact);
            questions.push_back(questionFor(element, fact));
        }
    }
    std::vector<QVariant> answers = bus_.askAll(questions);
    for (std::size_t index = 0; index < unknown.size(); ++index) told_[unknown[index]] = std::move(answers[index]);
}

void ElementFacts::forgetAll() {
    told_.clear();
    parents_.clear();
    placed_.clear();
    actions_.clear();
}

const QVariant& ElementFacts::told(const AccessibleElement& element, Fact fact) {
    ask({element}, {fact});
    return told_[{element, fact}];
}

AtspiRole ElementFacts::role(const AccessibleElement& element) {
    return static_cast<AtspiRole>(told(element, Fact::role).toUInt());
}

QString ElementFacts::roleName(const AccessibleElement& element) {
    return bus_.ask({element, accessible, u"GetRoleName"_s}).toString();
}

bool ElementFacts::has(const AccessibleElement& element, AtspiStateType state) {
    return isIn(statesIn(told(element, Fact::states)), state);
}

bool ElementFacts::tellsStates(const AccessibleElement& element) { return statesIn(told(element, Fact::states)) != 0; }

bool ElementFacts::isHidden(const AccessibleElement& element) {
    const quint64 states = statesIn(told(element, Fact::states));
    return states != 0 && !isIn(states, ATSPI_STATE_SHOWING);
}

std::optional<ForeignText> ElementFacts::text(const AccessibleElement& element, Fact fact) {
    // Programs answer with an empty text where they have nothing to say.
    const QString text = told(element, fact).toString();
    return text.isEmpty() ? std::nullopt : std::optional<ForeignText>(text);
}

std::optional<QRect> ElementFacts::frame(const AccessibleElement& element) {
    return frameIn(told(element, Fact::frame));
}

QString ElementFacts::attribute(const AccessibleElement& element, const QString& name) {
    const auto attributes = argumentIn(told(element, Fact::attributes), u"a{ss}"_s);
    return attributes ? qdbus_cast<QMap<QString, QString>>(*attributes).value(name) : QString();
}

std::optional<AccessibleElement> ElementFacts::noted(std::optional<AccessibleElement> element) const {
    if (element && listener_) listener_(*element);
    return element;
}

std::optional<AccessibleElement> ElementFacts::parent(const AccessibleElement& element) {
    if (const auto known = parents_.find(element); known != parents_.end()) return known->second;
    return noted(elementIn(told(element, Fact::parent)));
}

void ElementFacts::noteParent(const AccessibleElement& element, const AccessibleElement& parent) {
    parents_.emplace(element, parent);
}

std::vector<AccessibleElement> ElementFacts::children(const AccessibleElement& element, qint64 limit) {
    // Some office programs list all cells of a spreadsheet, even those that were never used, until they crash.
    constexpr int most = 10'000;
    if (Roles::isLong(role(element)) && told(element, Fact::childCount).toInt() > most) return {};
    std::vector<AccessibleElement> children = elementsIn(told(element, Fact::children));
    // What another program shows inside a window, such as the pages of some browsers, is missing from the list.
    if (children.empty() && hasChildren(element)) {
        const auto child = elementIn(bus_.ask({element, accessible, u"GetChildAtIndex"_s, {0}}));
        if (child) children.push_back(*child);
    }
    if (std::ssize(children) > limit) children.resize(static_cast<std::size_t>(std::max<qint64>(limit, 0)));
    const bool isProgram = role(element) == ATSPI_ROLE_APPLICATION;  // the lists of boxes are among its windows
    for (const AccessibleElement& child : children) {
        noted(child);
        if (!isProgram) noteParent(child, element);
    }
    return children;
}

std::vector<std::optional<AccessibleElement>> ElementFacts::childrenWithGaps(const AccessibleElement& element,
                                                                             int limit) {
    const int count = std::min(told(element, Fact::childCount).toInt(), limit);
    std::vector<AccessibilityBus::Question> questions;
    for (int index = 0; index < count; ++index) {
        questions.push_back({element, accessible, u"GetChildAtIndex"_s, {index}});
    }
    std::vector<std::optional<AccessibleElement>> children;
    for (const QVariant& answer : bus_.askAll(questions)) children.push_back(noted(elementIn(answer)));
    return children;
}

std::optional<AccessibleElement> ElementFacts::elementAt(QPoint place, const AccessibleElement& within) {
    return noted(elementIn(
        bus_.ask({within, component, u"GetAccessibleAtPoint"_s, {place.x(), place.y(), static_cast<uint>(places_)}})));
}

std::optional<AccessibleElement> ElementFacts::cellAt(int row, int column, const AccessibleElement& table) {
    const auto cell = elementIn(bus_.ask({table, u"org.a11y.atspi.Table"_s, u"GetAccessibleAt"_s, {row, column}}));
    if (cell) noteParent(*cell, table);
    return noted(cell);
}

QSize ElementFacts::cellsIn(const AccessibleElement& table) {
    const QString interface = u"org.a11y.atspi.Table"_s;
    const std::vector<QVariant> counts = bus_.askAll({AccessibilityBus::propertyOf(table, interface, u"NColumns"_s),
                                                      AccessibilityBus::propertyOf(table, interface, u"NRows"_s)});
    return {counts[0].toInt(), counts[1].toInt()};
}

std::optional<QPoint> ElementFacts::placeInTable(const AccessibleElement& cell, const AccessibleElement& table) {
    const int index = bus_.ask({cell, accessible, u"GetIndexInParent"_s}).toInt();
    const QSize size = cellsIn(table);
    const bool isRegular = !size.isEmpty() && size.width() * size.height() == told(table, Fact::childCount).toInt();
    return isRegular && index >= 0 ? std::optional(QPoint(index % size.width(), index / size.width())) : std::nullopt;
}

std::vector<AccessibleElement> ElementFacts::rowOf(const AccessibleElement& cell, const AccessibleElement& table) {
    const QString interface = u"org.a11y.atspi.Table"_s;
    const int index = bus_.ask({cell, accessible, u"GetIndexInParent"_s}).toInt();
    const std::vector<QVariant> place = bus_.askAll({{table, interface, u"GetRowAtIndex"_s, {index}},
                                                     AccessibilityBus::propertyOf(table, interface, u"NColumns"_s)});
    constexpr int mostColumns = 30;
    std::vector<AccessibilityBus::Question> questions;
    for (int column = 0; column < std::min(place[1].toInt(), mostColumns); ++column) {
        questions.push_back({table, interface, u"GetAccessibleAt"_s, {place[0].toInt(), column}});
    }
    std::vector<AccessibleElement> cells;
    for (const QVariant& answer : bus_.askAll(questions)) {
        if (const auto one = noted(elementIn(answer))) cells.push_back(*one);
    }
    return cells;
}

std::vector<AccessibleElement> ElementFacts::related(const AccessibleElement& element, AtspiRelationType wanted) {
    const auto relations = argumentIn(told(element, Fact::relations), u"a(ua(so))"_s);
    if (!relations) return {};
    std::vector<AccessibleElement> related;
    relations->beginArray();
    while (!relations->atEnd()) {
        uint relation = 0;
        relations->beginStructure();
        *relations >> relation;
        const std::vector<AccessibleElement> elements = elementsIn(*relations);
        relations->endStructure();
        if (relation == static_cast<uint>(wanted)) related = elements;
    }
    relations->endArray();
    return related;
}

/// Programs complain on their console, and some end, when they are asked about something that an element does not have.
/// True when it can't be known.
bool ElementFacts::offers(const AccessibleElement& element, const QString& interface) {
    const QVariant& interfaces = told(element, Fact::interfaces);
    return !interfaces.isValid() || interfaces.toStringList().contains(interface);
}

/// Only what a program draws itself in a list or on a canvas may not know that. All of it is made alike: mostly, the
/// first one is asked for all.
bool ElementFacts::hasPlace(const AccessibleElement& element) {
    const auto around = parents_.find(element);
    if (around == parents_.end() || placed_.contains(around->second)) return true;
    if (Roles::isLong(role(around->second)) && !offers(element, component)) return false;
    placed_.insert(around->second);
    return true;
}

bool ElementFacts::arePartsPlaced(const AccessibleElement& element) {
    if (placed_.contains(element) || !hasChildren(element)) return true;
    const auto first = elementIn(bus_.ask({element, accessible, u"GetChildAtIndex"_s, {0}}));
    if (first) noteParent(*first, element);
    return !first || hasPlace(*first);
}

QStringList ElementFacts::actions(const AccessibleElement& element, qint64 limit) {
    const auto [known, isNew] = actions_.try_emplace({element, limit});
    if (!isNew || !offers(element, action)) return known->second;
    const int count = bus_.ask(AccessibilityBus::propertyOf(element, action, u"NActions"_s)).toInt();
    std::vector<AccessibilityBus::Question> questions;
    for (int index = 0; index < std::min<qint64>(count, limit); ++index) {
        // The list of all actions has them in the user's language.
        questions.push_back({element, action, u"GetName"_s, {index}});
    }
    for (const QVariant& name : bus_.askAll(questions)) known->second.push_back(name.toString());
    known->second.removeAll(QString());
    return known->second;
}

bool ElementFacts::hasText(const AccessibleElement& element) { return offers(element, texts); }

std::optional<QString> ElementFacts::shownText(const AccessibleElement& element, int longest) {
    if (!hasText(element)) return std::nullopt;
    const QVariant length = bus_.ask(AccessibilityBus::propertyOf(element, texts, u"CharacterCount"_s));
    if (!length.isValid() || length.toInt() > longest) return std::nullopt;
    const QVariant text = bus_.ask({element, texts, u"GetText"_s, {0, length.toInt()}});
    return text.isValid() ? std::optional(text.toString()) : std::nullopt;
}

QString ElementFacts::documentAttribute(const AccessibleElement& document, const QString& name) {
    return bus_.ask({document, u"org.a11y.atspi.Document"_s, u"GetAttributeValue"_s, {name}}).toString();
}
