#include "Bundle/TaskAssembly/ActionWords.h"

#include "Core/Models/Session/SemanticAction.h"

#include <QStringList>

using namespace Qt::StringLiterals;

namespace {

QString quoted(const QString& name) { return u'"' + name + u'"'; }

/// '"Save draft" (push button)', or only one of both.
QString inWords(const StepAction::Element& element) {
    const auto& [role, name] = element;
    if (!name) return role.value_or(QString());
    return quoted(*name) + (role ? u" ("_s + *role + u')' : QString());
}

/// '"a.pdf", "b.pdf"'
QString inWords(const std::vector<QString>& names) {
    QStringList words;
    for (const QString& name : names) words << quoted(name);
    return words.join(u", "_s);
}

QString howOften(const StepAction& action) { return action.times ? u", %1 times"_s.arg(*action.times) : QString(); }

/// 'repeat step 4 in "Scan 7.pdf" (window) with "B6", "C6"'
QString repetition(const StepAction& action) {
    QStringList numbers;
    for (const qint64 number : *action.repeatedSteps) numbers << QString::number(number);
    return action.kind + (numbers.size() > 1 ? u" steps "_s : u" step "_s) + numbers.join(u", "_s) +
           (action.element ? u" in "_s + inWords(*action.element) : QString()) +
           (action.names ? u" with "_s + inWords(*action.names) : QString()) + howOften(action);
}

}  // namespace

QString ActionWords::of(const StepAction& action) {
    if (action.repeatedSteps) return repetition(action);
    QString words = action.kind;
    const auto add = [&](const QString& word, const std::optional<QString>& name) {
        if (name) words += word + quoted(*name);
    };
    const bool isPlace = SemanticAction::isOfKind(action.kind, u"paste");  // and not what was pasted
    const bool isOpenEnded = action.kind == SemanticAction::selectCells && !action.target;
    if (action.element)
        words += (isPlace ? u" into "_s : isOpenEnded ? u" from "_s : u" "_s) + inWords(*action.element);
    add(u" of "_s, action.menuOwner);
    if (action.isOnlyPictured == true) words += u" (see its picture)"_s;
    if (action.files) words += u' ' + inWords(*action.files);
    if (action.moreFiles) words += u" and %1 more"_s.arg(*action.moreFiles);
    if (action.target) words += u" to "_s + inWords(*action.target);
    add(action.target ? u" in window "_s : u" to window "_s, action.targetWindow);
    add(u" from folder "_s, action.sourceFolder);
    add(u" into folder "_s, action.newFolder);
    return words + howOften(action);
}

std::vector<QString> ActionWords::of(const std::vector<StepAction>& actions) {
    std::vector<QString> words;
    for (const StepAction& action : actions) words.push_back(of(action));
    return words;
}
