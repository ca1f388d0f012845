#include "Bundle/TaskAssembly/ActionWords.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Core/Models/Session/SemanticAction.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

using namespace Qt::StringLiterals;

namespace {

/// '"Save draft" (push button)', or only one of both.
QString inWords(const SemanticActions::Element& element) {
    const auto& [role, name] = element;
    if (!name) return role.value_or(QString());
    return u'"' + *name + u'"' + (role ? u" ("_s + *role + u')' : QString());
}

/// The second click of a double click, or another one after that.
bool isRepeatedClick(const BundleSemanticAction& action) {
    return valueIn(action.attributes, SemanticAction::clickCount).wholeNumber().value_or(1) > 1;
}

/// With one of these keys held, a click selects something in addition to what is selected already, or all up to there.
QString verbOf(const BundleSemanticAction& action) {
    if (isRepeatedClick(action)) return u"double-click"_s;
    const JSONValue keys = valueIn(action.attributes, SemanticAction::modifiers);
    const auto isHeld = [&](const QString& key) {
        return keys.array() && std::ranges::count(*keys.array(), JSONValue(key)) > 0;
    };
    if (action.kind != u"activate") return action.kind;
    return isHeld(u"shift"_s) ? u"shift-click"_s : isHeld(u"control"_s) ? u"ctrl-click"_s : action.kind;
}

/// '"a.pdf", "b.pdf" and 7 more'; nothing when no files were copied.
QString filesInWords(const JSONValue::Object& attributes) {
    const JSONValue names = valueIn(attributes, SemanticAction::fileNames);
    QStringList words;
    for (const JSONValue& name : names.array() ? *names.array() : JSONValue::Array()) {
        if (name.string()) words << u'"' + *name.string() + u'"';
    }
    if (words.isEmpty()) return {};
    const qint64 more = valueIn(attributes, SemanticAction::fileCount).wholeNumber().value_or(0) - words.size();
    return u' ' + words.join(u", "_s) + (more > 0 ? u" and %1 more"_s.arg(more) : QString());
}

/// What was done, and to what where the recording knows it.
QString inWords(const BundleSemanticAction& action, QString words) {
    if (ActionWords::closesWindow(action)) return u"close window"_s;
    const auto [role, name] = SemanticActions::elementOf(action.attributes);
    const bool isPlace = SemanticAction::isOfKind(action.kind, u"paste");  // and not what was pasted
    if (name || role) words += (isPlace ? u" into "_s : u" "_s) + inWords({role, name});
    if (const auto owner = SemanticActions::menuOwnerOf(action.attributes).name) words += u" of \""_s + *owner + u'"';
    words += filesInWords(action.attributes);
    const SemanticActions::Element target = SemanticActions::dropTargetOf(action.attributes);
    const bool hasTarget = target.name || target.role;
    if (hasTarget) words += u" to "_s + inWords(target);
    const auto add = [&](const QString& word, const QString& key) {
        if (const QString* value = valueIn(action.attributes, key).string()) words += word + u" \""_s + *value + u'"';
    };
    add(hasTarget ? u" in window"_s : u" to window"_s, SemanticAction::dropWindow);
    add(u" from folder"_s, SemanticAction::sourceFolder);
    add(u" into folder"_s, SemanticAction::newFolder);
    return words;
}

/// What was typed into cells of a table, one below the other: into "B5" and "B6", or "B5:B53" and "B54".
std::optional<QString> inOneColumn(const QString& told, const QString& words) {
    static const QRegularExpression cells(
        uR"re(^(keyboard-input "([A-Z]+))(\d+)(?::\2(\d+))?(" \((?:table )?cell\))$)re"_s);
    const auto column = cells.match(told);
    const auto cell = cells.match(words);
    if (!cell.hasMatch() || column.captured(1) != cell.captured(1)) return std::nullopt;
    const int row = cell.captured(3).toInt();
    const int first = column.captured(3).toInt();
    const int last = column.hasCaptured(4) ? column.captured(4).toInt() : first;
    if (row < first - 1 || row > last + 1) return std::nullopt;  // nobody filled what lies between
    return column.captured(1) + QString::number(std::min(first, row)) + u':' + column.captured(2) +
           QString::number(std::max(last, row)) + column.captured(5);
}

/// Typing, moving about and pressing Return in turn are told once, and so is each field that is filled in. Of a table
/// it is each column, with how far it was filled.
bool isTold(const QString& words, std::vector<QString>& told) {
    const auto isMove = [](const QString& one) {
        const QString kind = one.section(u' ', 0, 0);
        return kind == u"navigation" || kind == SemanticAction::pressReturn || kind == SemanticAction::keyboardInput;
    };
    for (QString& last : told | std::views::reverse) {
        if (last == words) return true;
        if (const auto column = inOneColumn(last, words)) {
            last = *column;
            return true;
        }
        // Who reads on from a cell or field that has a name takes it for the only one that was filled then.
        const bool isElsewhere = words == SemanticAction::keyboardInput && last.startsWith(words);
        if (!isMove(last) || !isMove(words) || isElsewhere) break;
    }
    return false;
}

}  // namespace

void ActionWords::tell(const BundleSemanticAction& action, std::vector<QString>& told) {
    const QString words = inWords(action, verbOf(action));
    if (isSecondClick(action, told)) told.pop_back();
    const bool isOnClipboard = valueIn(action.attributes, u"clipboardEventRef"_s).string();
    if (isOnClipboard && !told.empty() && SemanticAction::isCopying(told.back())) {
        told.back() += words.sliced(action.kind.size());  // what came of the keys
    } else if (!isTold(words, told)) {
        told.push_back(words);
    }
}

bool ActionWords::isSecondClick(const BundleSemanticAction& action, const std::vector<QString>& told) {
    return isRepeatedClick(action) && !told.empty() && told.back() == inWords(action, action.kind);
}

bool ActionWords::closesWindow(const BundleSemanticAction& action) {
    const auto [role, name] = SemanticActions::elementOf(action.attributes);
    const bool tellsItself = name && role != u"frame" && role != u"dialog";
    return !tellsItself && valueIn(action.attributes, SemanticAction::closesWindow) == JSONValue(true);
}
