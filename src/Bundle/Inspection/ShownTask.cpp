#include "Bundle/Inspection/ShownTask.h"

#include "Bundle/Editing/RevisionTaskMarkdown.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/TaskAssembly/TaskMarkdown.h"
#include "Core/Text/VisibleText.h"
#include "Core/Uuid.h"

#include <QRegularExpression>

#include <map>
#include <set>

using namespace Qt::StringLiterals;

namespace {

namespace Written = VantleBundleUserAuthoredText;

constexpr auto eachLine = QRegularExpression::MultilineOption;

/// The text without what only some versions of our writers put between its letters, or leave out there.
QString bare(const QString& text) {
    static const QRegularExpression unread(uR"([\s\\\p{C}]+)"_s, QRegularExpression::UseUnicodePropertiesOption);
    return Text::visible(text).remove(unread);
}

/// How many lines say that a task follows, or a text of the user or of the language model.
qsizetype countOfMarks(const QString& markdown) {
    static const QRegularExpression mark(u"^(?:<!-- BEGIN TASK AUTHORITY:|## User-authored |## AI-organized )"_s,
                                         eachLine);
    return markdown.count(mark);
}

/// TASK.md, from which one section after the other is taken.
class Document {
  public:
    explicit Document(const QString& markdown)
        : markdown_(markdown), bare_(bare(markdown)), markCount_(countOfMarks(markdown)) {}

    /// False when it has no such section, or one that goes on.
    bool take(const QString& section) {
        const QString wanted = bare(section);
        for (qsizetype start = 0; (start = bare_.indexOf(wanted, start)) >= 0; start += wanted.size()) {
            const QStringView next = QStringView(bare_).sliced(start + wanted.size());
            if (!next.isEmpty() && !next.startsWith(u"##")) continue;
            markCount_ -= countOfMarks(section);
            markdown_.remove(section);
            return true;
        }
        return false;
    }
    bool takeUsersTask(const QString& task) {
        --markCount_;  // its heading, of which there are two
        return take(Written::markedTaskMarkdown(task));
    }

    bool hasMarks() const { return markCount_ > 0; }
    const QString& rest() const { return markdown_; }

  private:
    QString markdown_;
    QString bare_;
    qsizetype markCount_;
};

/// Of a bundle from before, TASK.md alone holds the task. There the page reads it, too.
void takeInheritedTask(Document& document, const std::optional<QString>& task) {
    if (task) document.take(Written::markedTaskMarkdown(*task, u"source-task-authority"_s));
}

bool takeUsersSteps(Document& document, const QString& steps, const std::optional<QString>& notes) {
    if (notes && bare(*notes) != bare(steps)) return false;
    // Once they stood in WORKFLOW.md alone.
    return document.take(Written::stepsMarkdown(steps)) || document.take(userWorkflowMarkdown(steps)) || notes;
}

/// Whether the sections of a draft that the user's texts have left are there. The page shows the steps as one text.
bool takeDraft(Document& document, const BundleTaskDocument::SemanticBaseline& draft, bool hasUsersTask,
               bool hasUsersSteps) {
    if (!hasUsersTask && !document.take(draftedTaskMarkdown(draft))) return false;
    if (hasUsersSteps) return true;
    return bare(draft.workflowText).startsWith(bare(stepsMarkdown(draft))) &&
           (document.take(draftedWorkflowMarkdown(stepsMarkdown(draft))) ||
            document.take(draftedWorkflowMarkdown(draft.workflowText)));
}

/// Whether everything that is quoted from the narration was said there.
bool quotesNarration(const QString& markdown, const std::vector<TranscriptSegment>& transcript) {
    static const QRegularExpression quote(
        uR"(^- \[\d+:\d\d\](?: \[`[^\]\n]*\])? (.*)\n  - Evidence: `transcript:([0-9A-Fa-f-]{36})`$)"_s, eachLine);
    std::map<QUuid, QString> said;
    for (const TranscriptSegment& segment : transcript) said.emplace(segment.id, bare(segment.text));
    for (const QRegularExpressionMatch& match : quote.globalMatch(markdown)) {
        const auto segment = said.find(QUuid(match.captured(2)));
        if (segment == said.end() || segment->second != bare(match.captured(1))) return false;
    }
    return true;
}

/// The same for what the user said afterwards.
bool quotesNotes(const QString& markdown, const BundleTaskDocument& task) {
    static const QRegularExpression quote(u"^  - What is said there, as [^“\n]* it: “(.*)”$"_s, eachLine);
    std::set<QString> said;
    for (const auto& addition : task.additions.value_or(std::vector<BundleTaskDocument::Addition>())) {
        if (addition.transcript) said.insert(bare(addition.transcript->words));
    }
    for (const QRegularExpressionMatch& match : quote.globalMatch(markdown)) {
        if (!said.contains(bare(match.captured(1)))) return false;
    }
    return true;
}

}  // namespace

bool ShownTask::isToldToAgents(const VantleBundleInspection& bundle) {
    // Bundles before that are told anew before they can be handed over.
    if (bundle.formatMajorVersion != 6 || !bundle.taskDocument || !bundle.taskMarkdown) return true;
    const BundleTaskDocument& task = *bundle.taskDocument;
    const std::optional<QString> instruction = Written::instruction(bundle);
    const std::optional<QString> steps = Written::workflow(bundle);

    const auto behindInstruction = instruction ? RevisionTaskMarkdown::behindWholeDocument(
                                                     *bundle.taskMarkdown, *instruction, bundle.manifest.title)
                                               : std::nullopt;
    Document document(behindInstruction.value_or(*bundle.taskMarkdown));
    if (instruction && !behindInstruction && !document.takeUsersTask(*instruction)) return false;
    if (steps && !takeUsersSteps(document, *steps, Written::notes(bundle))) return false;
    const auto& draft = task.semanticBaseline;
    if (!instruction && !draft) takeInheritedTask(document, Written::markedTask(bundle));
    if (draft && !takeDraft(document, *draft, instruction.has_value(), steps.has_value())) return false;
    return !document.hasMarks() && quotesNarration(document.rest(), bundle.transcript) &&
           quotesNotes(document.rest(), task);
}
