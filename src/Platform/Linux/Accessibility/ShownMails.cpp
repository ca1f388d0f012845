#include "Platform/Linux/Accessibility/ShownMails.h"

#include "Platform/Linux/Accessibility/ShownFiles.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

std::optional<AccessibleElement> ShownMails::around(const AccessibleElement& element) {
    if (!window_.program().showsMails) return std::nullopt;
    std::optional<AccessibleElement> part = element;
    constexpr int deepestPart = 5;
    for (int level = 0; part && level <= deepestPart; ++level) {
        if (isOne(*part)) return part;
        const AtspiRole role = facts_.role(*part);
        const bool isOther = Roles::isClickable(role) || Roles::isArea(role) || Roles::isLong(role);
        if (isOther || role == ATSPI_ROLE_DOCUMENT_WEB) break;
        part = facts_.parent(*part);
    }
    return std::nullopt;
}

/// Tables in which somebody can type, as those of tasks, are no trees.
bool ShownMails::isOne(const AccessibleElement& element) {
    if (!window_.program().showsMails || window_.window().isPopUp()) return false;
    const auto isIn = [this](const AccessibleElement& part, AtspiRole role) {
        const auto outer = facts_.parent(part);
        return outer && facts_.role(*outer) == role;
    };
    switch (facts_.role(element)) {
        case ATSPI_ROLE_TABLE_CELL:
        case ATSPI_ROLE_TABLE_ROW:
            return isIn(element, ATSPI_ROLE_TREE_TABLE);
        case ATSPI_ROLE_TREE_ITEM:
            return true;
        case ATSPI_ROLE_LIST_ITEM:
            return isIn(element, ATSPI_ROLE_LIST_BOX) && isIn(*facts_.parent(element), ATSPI_ROLE_TABLE);
        default:
            return false;
    }
}

std::optional<ForeignText> ShownMails::nameOf(const AccessibleElement& one) {
    const bool isCell = facts_.role(one) == ATSPI_ROLE_TABLE_CELL;
    const auto table = isCell ? facts_.parent(one) : std::nullopt;
    const bool isMail = table && facts_.attribute(*table, u"toolkit"_s).isEmpty();  // in a list of the program's own
    if (isCell && !isMail && facts_.hasText(one)) return std::nullopt;
    QString name = isMail
                       ? textOfRow(one, *table)
                       : (isCell ? ShownFiles(window_).nameOf(one) : facts_.name(one)).value_or(QString()).asWritten();
    // Who has sent it is told by a name and an address. Behind a folder stands how many mails are unread; a year there
    // is a part of its name.
    static const QRegularExpression address(uR"((?<=\S)\s*<[^<>\s]+@[^<>\s]+>)"_s);
    static const QRegularExpression unread(uR"((?<=\S)\s*\(\d{1,3}\)$)"_s);
    name.remove(isMail || !isCell ? address : unread);
    return name.isEmpty() ? std::nullopt : std::optional<ForeignText>(name);
}

/// What can be read there, without the symbols.
QString ShownMails::textOfRow(const AccessibleElement& cell, const AccessibleElement& table) {
    std::vector<AccessibleElement> cells = facts_.rowOf(cell, table);
    facts_.ask(cells, {ElementFacts::Fact::interfaces});
    std::erase_if(cells, [this](const AccessibleElement& one) { return !facts_.hasText(one); });
    facts_.ask(cells, {ElementFacts::Fact::name});
    QStringList texts;
    for (const AccessibleElement& one : cells) texts.push_back(facts_.name(one).value_or(QString()).asWritten());
    texts.removeAll(QString());
    // At last mostly stands when it came, such as "Yesterday 09:15", which is another day when the work is done again.
    static const QRegularExpression time(uR"(\d{1,2}[:.]\d{2}(\s?\p{L}{2})?$)"_s);
    constexpr qsizetype senderAndSubject = 2;
    if (texts.size() > senderAndSubject && texts.back().contains(time)) texts.removeLast();
    return texts.join(u", "_s);
}
