#include "Bundle/TaskAssembly/StepActions.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Core/Models/Session/SemanticAction.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

using namespace Qt::StringLiterals;

namespace {

const QString ctrlClick = u"ctrl-click"_s;

/// In a text, where a double click marks only a word.
bool marksParagraph(const BundleSemanticAction& action) {
    const QString role = SemanticActions::elementOf(action.attributes).role.value_or(QString());
    return valueIn(action.attributes, SemanticAction::clickCount).wholeNumber().value_or(1) > 2 &&
           SemanticAction::onlyMovesCursor(role);
}

bool isMiddleClick(const BundleSemanticAction& action) {
    return action.kind == SemanticAction::activate &&
           valueIn(action.attributes, SemanticAction::isMiddleClick) == JSONValue(true);
}

bool isHeld(const QString& key, const BundleSemanticAction& action) {
    const auto& keys = valueIn(action.attributes, SemanticAction::modifiers).elements();
    return std::ranges::count(keys, JSONValue(key)) > 0;
}

/// With Ctrl held, each click takes something into the selection, or out of it again, however soon it follows. With the
/// middle button, each one opens something.
bool isOfDoubleClick(const BundleSemanticAction& action) {
    const bool countsAlone =
        isMiddleClick(action) || (action.kind == SemanticAction::activate && isHeld(u"control"_s, action));
    return SemanticActions::isRepeatedClick(action) && !countsAlone;
}

/// With one of these keys held, a click selects something in addition to what is selected already, or all up to there.
QString kindOf(const BundleSemanticAction& action) {
    if (action.kind == SemanticAction::selectText) return action.kind;
    if (isMiddleClick(action)) return u"middle-click"_s;
    if (marksParagraph(action)) return u"triple-click"_s;
    if (isOfDoubleClick(action)) return u"double-click"_s;
    if (action.kind != SemanticAction::activate) return action.kind;
    return isHeld(u"shift"_s, action) ? u"shift-click"_s : isHeld(u"control"_s, action) ? ctrlClick : action.kind;
}

/// Such as a click on a mail in a list that tells nothing of its rows, what was chosen in the menu of such a mail, what
/// was dragged out of such a list, and how far cells were marked.
bool isOnlyPictured(const BundleSemanticAction& action) {
    if (action.evidenceAssetRefs.empty()) return false;
    if (action.kind == SemanticAction::selectCells) return !SemanticActions::dropTargetOf(action.attributes).name;
    if (action.kind == SemanticAction::selectFiles) return true;
    const auto element = SemanticActions::elementOf(action.attributes);
    const auto& [role, name] = element;
    if (action.kind == SemanticAction::drag) return !name && element.isItem();  // each time it may be another one
    const bool isClick =
        action.kind == SemanticAction::activate && valueIn(action.attributes, SemanticAction::inputEvent).string();
    const bool isNameless = !name && !(role && SemanticAction::onlyMovesCursor(*role));
    return isClick && (isNameless || StepActions::isInMenuOfNamelessOne(action));
}

/// What was done, and to what where the recording knows it.
StepAction valueOf(const BundleSemanticAction& action, const QString& kind) {
    if (StepActions::isToldAsClosing(action)) return {.kind = u"close"_s, .element = {{.role = u"window"_s}}};
    const auto known = [](const StepAction::Element& element) {
        return element.isKnown() ? std::optional(element) : std::nullopt;
    };
    StepAction value{.kind = kind,
                     .element = known(SemanticActions::elementOf(action.attributes)),
                     .menuOwner = SemanticActions::menuOwnerOf(action.attributes).name,
                     .target = known(SemanticActions::dropTargetOf(action.attributes)),
                     .targetWindow = textIn(action.attributes, SemanticAction::dropWindow),
                     .sourceFolder = textIn(action.attributes, SemanticAction::sourceFolder),
                     .newFolder = textIn(action.attributes, SemanticAction::newFolder)};
    if (isOnlyPictured(action)) value.isOnlyPictured = true;
    std::vector<QString> files;
    for (const JSONValue& name : valueIn(action.attributes, SemanticAction::fileNames).elements()) {
        if (name.string()) files.push_back(*name.string());
    }
    if (files.empty()) return value;
    const qint64 more =
        valueIn(action.attributes, SemanticAction::fileCount).wholeNumber().value_or(0) - std::ssize(files);
    if (more > 0) value.moreFiles = more;
    value.files = std::move(files);
    return value;
}

/// Cells of a table that lie one below the other.
struct CellsOfColumn {
    QString column;
    int first = 0, last = 0;

    /// "B5", or "B5:B53"; nothing when the name is another one, or nothing was typed there.
    static std::optional<CellsOfColumn> filledBy(const StepAction& action) {
        static const QRegularExpression cells(uR"(^([A-Z]+)(\d+)(?::\1(\d+))?$)"_s);
        const auto& element = action.element;
        const bool isCell = element && (element->role == u"cell" || element->role == u"table cell");
        const auto match = cells.match(isCell ? element->name.value_or(QString()) : QString());
        if (action.kind != SemanticAction::keyboardInput || !match.hasMatch()) return std::nullopt;
        const int first = match.captured(2).toInt();
        return CellsOfColumn{match.captured(1), first, match.hasCaptured(3) ? match.captured(3).toInt() : first};
    }

    QString name() const { return column + QString::number(first) + u':' + column + QString::number(last); }
};

/// Whether the cell was filled with those that are told: it is one of them, or the next one above or below.
bool joinsColumn(const StepAction& action, StepAction& told) {
    const auto cell = CellsOfColumn::filledBy(action);
    auto cells = cell ? CellsOfColumn::filledBy(told) : std::nullopt;
    if (!cells || cells->column != cell->column || told.element->role != action.element->role) return false;
    if (cell->first < cells->first - 1 || cell->first > cells->last + 1)
        return false;  // nobody filled what lies between
    cells->first = std::min(cells->first, cell->first);
    cells->last = std::max(cells->last, cell->first);
    told.element->name = cells->name();
    return true;
}

/// A list may have been opened by a click before something is chosen there by keyboard. Then whose list it is was told
/// with the click, and the keys only chose.
void tellListOnce(std::vector<StepAction>& told) {
    if (told.empty()) return;
    const auto opening = std::find_if_not(told.rbegin() + 1, told.rend(), [](const StepAction& one) {
        return one.kind == SemanticAction::navigation || one.kind == SemanticAction::pressReturn;
    });
    const StepAction& list = told.back();
    const bool isSame = opening != told.rend() && opening->kind == list.kind && opening->element == list.element;
    if (isSame) told.erase(opening.base(), told.end());
}

/// True for a click on a text in which something was marked next: it has only set the cursor.
bool isBeforeMarking(const StepAction& click, const StepAction& next) {
    return click.kind == SemanticAction::activate && next.kind == SemanticAction::selectText && click.element &&
           click.element == next.element && SemanticAction::onlyMovesCursor(click.element->role.value_or(QString()));
}

bool pressesButton(const StepAction& action) {
    static const QStringList buttons{u"push button"_s, u"button"_s, u"toggle button"_s, u"check box"_s, u"link"_s};
    return action.kind == SemanticAction::activate && action.element && action.element->name &&
           buttons.contains(action.element->role.value_or(QString()));
}

/// Typing, moving about and pressing Return in turn are told once, and so is each field that is filled in. Of a table
/// it is each column, with how far it was filled. Each undoing takes back another step, and buttons and other shortcuts
/// may do more each time, too, and a second click with Ctrl takes back the first: it is told how often.
bool isTold(const StepAction& action, std::vector<StepAction>& told) {
    static const QStringList counted{SemanticAction::closeTab, SemanticAction::pressShortcut, u"undo"_s, u"redo"_s,
                                     ctrlClick};
    const bool isCounted = pressesButton(action) || counted.contains(action.kind);
    if (isCounted) return !told.empty() && told.back().counts(action);
    const auto isMove = [](const StepAction& one) {
        return one.kind == SemanticAction::navigation || one.kind == SemanticAction::pressReturn ||
               one.kind == SemanticAction::keyboardInput;
    };
    for (StepAction& last : told | std::views::reverse) {
        if (last == action || joinsColumn(action, last)) return true;
        // Who reads on from a cell or field that has a name takes it for the only one that was filled then.
        const bool isElsewhere =
            action.kind == SemanticAction::keyboardInput && !action.element && last.element && last.kind == action.kind;
        if (!isMove(last) || !isMove(action) || isElsewhere) break;
    }
    return false;
}

/// True for keys of which nothing more is known yet.
bool areKeysForCopying(const StepAction& action) {
    return SemanticAction::isCopying(action.kind) && action == StepAction{.kind = action.kind};
}

}  // namespace

void StepActions::tell(const BundleSemanticAction& action, std::vector<StepAction>& told) {
    StepAction value = valueOf(action, kindOf(action));
    const bool isSecond = isSecondClick(action, told);
    const bool mayBeElsewhere = value.isOnlyPictured == true && (isSecond || !isOfDoubleClick(action));
    if (isSecond || (!told.empty() && isBeforeMarking(told.back(), value))) told.pop_back();
    if (isChosenByKeyboard(action)) tellListOnce(told);
    if (mayBeElsewhere || !isTold(value, told)) told.push_back(std::move(value));
}

void StepActions::tellWhatKeysCopied(const BundleSemanticAction& change, std::vector<StepAction>& told) {
    if (told.empty() || !areKeysForCopying(told.back())) return tell(change, told);
    told.back() = valueOf(change, told.back().kind);
}

bool StepActions::isSecondClick(const BundleSemanticAction& action, const std::vector<StepAction>& told) {
    if (!isOfDoubleClick(action) || told.empty()) return false;
    const bool isMarking = action.kind == SemanticAction::selectText;
    const QString before = isMarking                ? SemanticAction::activate
                           : marksParagraph(action) ? u"double-click"_s
                                                    : action.kind;
    return told.back() == valueOf(action, before);
}

bool StepActions::isChosenByKeyboard(const BundleSemanticAction& action) {
    return action.kind == SemanticAction::activate && SemanticActions::elementOf(action.attributes).isItem() &&
           !valueIn(action.attributes, SemanticAction::inputEvent).string();
}

bool StepActions::isToldAsClosing(const BundleSemanticAction& action) {
    const auto [role, name] = SemanticActions::elementOf(action.attributes);
    const bool tellsItself = name && role != u"frame" && role != u"dialog";
    return !tellsItself && valueIn(action.attributes, SemanticAction::closesWindow) == JSONValue(true);
}

bool StepActions::isInMenuOfNamelessOne(const BundleSemanticAction& action) {
    // Also on a part that only holds others: some programs tell no more of the header of a row.
    const JSONValue told = valueIn(action.attributes, SemanticAction::menuOwnerRole);
    const bool isOnSomething = told.string() && !SemanticAction::onlyMovesCursor(*told.string());
    return isOnSomething && !SemanticActions::menuOwnerOf(action.attributes).name;
}
