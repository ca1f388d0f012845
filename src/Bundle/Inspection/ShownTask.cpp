#include "Bundle/Inspection/ShownTask.h"

#include "Bundle/Editing/RevisionTaskMarkdown.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/TaskAssembly/AdditionsMarkdown.h"
#include "Bundle/TaskAssembly/NarrationMarkdown.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Bundle/TaskAssembly/TaskAssemblyMarkdownRenderer.h"
#include "Bundle/TaskAssembly/TaskMarkdown.h"
#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"
#include "Core/Text/VisibleText.h"

#include <QRegularExpression>

#include <algorithm>
#include <map>
#include <set>

using namespace Qt::StringLiterals;

namespace {

namespace Written = VantleBundleUserAuthoredText;

/// The text without what only some versions of our writers put between its letters, or leave out there.
QString bare(const QString& text) {
    static const QRegularExpression unread(uR"([\s\\\p{C}]+)"_s, QRegularExpression::UseUnicodePropertiesOption);
    return Text::visible(text).remove(unread);
}

struct Line {
    QString text;            ///< bare
    bool isHeading = false;  ///< not merely a text that looks like one
};

/// The lines in which something stands. All that a reader may take for a line end is one.
std::vector<Line> linesOf(const QString& markdown) {
    static const QRegularExpression lineEnd(uR"(\R)"_s);
    static const QRegularExpression heading(uR"(^[\s\p{C}]*#)"_s, QRegularExpression::UseUnicodePropertiesOption);
    std::vector<Line> lines;
    for (const QString& line : markdown.split(lineEnd)) lines.push_back({bare(line), line.contains(heading)});
    std::erase_if(lines, [](const Line& line) { return line.text.isEmpty(); });
    return lines;
}

/// When something was said and why it was chosen, which versions tell differently.
QString withoutLabel(QString line) {
    static const QRegularExpression label = [] {
        QStringList tags{u"may-be-misheard"_s, u"adjacent-to-intent"_s, u"complete-recording"_s,
                         u"may-come-from-the-loudspeakers"_s, u"previous-final-segment:[0-9A-Fa-f-]{36}"_s};
        for (const char* reason : RawValues<TranscriptIntentReason>::texts) tags << QString::fromLatin1(reason);
        return QRegularExpression(uR"(^-\[\d+:\d\d\](?:\[(?:`(?:%1)`,?)+\])?)"_s.arg(tags.join(u'|')));
    }();
    return line.remove(label);
}

/// What may stand under each heading.
using Sections = std::map<QString, std::set<QString>>;

Sections sectionsOf(const QString& markdown) {
    Sections sections;
    QString heading;
    for (const Line& line : linesOf(markdown)) {
        if (line.isHeading) heading = line.text;
        sections[heading].insert(withoutLabel(line.text));
    }
    return sections;
}

/// TASK.md, from which one section after the other is taken.
class Document {
  public:
    explicit Document(const QString& markdown) : lines_(linesOf(markdown)) {}

    /// False when it has no such section, or one that goes on.
    bool take(const QString& section) {
        const QString wanted = bare(section);
        for (auto first = lines_.cbegin(); first != lines_.cend(); ++first) {
            QStringView left = wanted;
            auto next = first;
            for (; next != lines_.cend() && !left.isEmpty() && left.startsWith(next->text); ++next) {
                left = left.sliced(next->text.size());
            }
            if (!left.isEmpty() || (next != lines_.cend() && !next->isHeading)) continue;
            lines_.erase(first, next);
            return true;
        }
        return false;
    }

    void takeTitle(const QString& title) {
        if (!lines_.empty() && lines_.front().text == bare(u"# "_s + title)) lines_.erase(lines_.begin());
    }

    /// Whether what is left says nothing in the name of the user or of the language model but these sections, and
    /// quotes nobody but in them. The texts may stand anywhere.
    bool tellsOnly(const Sections& told, const std::set<QString>& texts) const {
        static const QRegularExpression somebodysHeading(
            uR"([^\x00-\x7F—]|user|^#(?!#)|^#+(?:AI-organized|Executableworkflow))"_s,
            QRegularExpression::CaseInsensitiveOption);
        static const QRegularExpression quoteOrMark(uR"(^\W*\[\d+:\d\d\]|^<!--BEGINTASKAUTHORITY)"_s,
                                                    QRegularExpression::UseUnicodePropertiesOption);
        auto section = told.end();
        return std::ranges::all_of(lines_, [&](const Line& line) {
            if (line.isHeading) {
                section = told.find(line.text);
                return section != told.end() || !line.text.contains(somebodysHeading);
            }
            if (section == told.end()) return !line.text.contains(quoteOrMark) || texts.contains(line.text);
            return section->second.contains(withoutLabel(line.text));
        });
    }

  private:
    std::vector<Line> lines_;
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

/// What earlier versions wrote in these sections, and no writer makes any more.
const QString earlierWords =
    uR"(
## User intent — verbatim final transcript evidence
The user marked places on the screen while recording. The pictures in `assets/annotations/` show them.
## Added by the user after the recording
- Nobody has transcribed it. Transcribe it, if you can: what the user says there about the task belongs to it. Otherwise ask the user what it tells before you change anything.
)"_s;

/// All that our writers say in the user's name, beside the texts that the user wrote.
Sections toldOf(const VantleBundleInspection& bundle, bool userWroteTask) {
    BundleTaskDocument task = *bundle.taskDocument;
    std::vector<TranscriptSegment> transcript = bundle.transcript;
    for (TranscriptSegment& segment : transcript) segment.startMs = 0;  // also the latest ones may be quoted
    task.intentEvidence = TaskAssembler::quoteNarration(transcript);
    task.userAuthoredInstruction.reset();  // beside which earlier versions quoted misheard words, too
    const TaskTexts texts(true);
    QString told = earlierWords + narrationMarkdown(task, true, texts) + additionsMarkdown(task) +
                   narrationMarkdown({}, false, texts);
    // What is missing of the narration stood in that section as it is in task.json.
    for (const auto& unknown : task.knownUnknowns) {
        if (isAboutNarration(unknown)) told += u"\n**%1** %2\n"_s.arg(unknown.detail, unknown.handling);
    }
    if (task.markers) {
        for (auto& marker : *task.markers) marker.picturePath.reset();  // which was not always told
        told += narrationMarkdown(task, true, texts);
    }
    if (userWroteTask) told += userTaskIntroduction + RevisionTaskMarkdown::userTaskIntroduction;
    return sectionsOf(told);
}

/// The lines of all other sections. A text of the language model may look like a quote there.
std::set<QString> textsOf(BundleTaskDocument task) {
    task.intentEvidence.clear();
    task.additions.reset();
    std::set<QString> texts;
    for (const Line& line : linesOf(TaskAssemblyMarkdownRenderer::evidenceMarkdown(task, false, false))) {
        texts.insert(line.text);
    }
    return texts;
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
    document.takeTitle(bundle.manifest.title);
    if (instruction && !behindInstruction && !document.take(Written::markedTaskMarkdown(*instruction))) return false;
    if (steps && !takeUsersSteps(document, *steps, Written::notes(bundle))) return false;
    const auto& draft = task.semanticBaseline;
    if (!instruction && !draft) takeInheritedTask(document, Written::markedTask(bundle));
    if (draft && !takeDraft(document, *draft, instruction.has_value(), steps.has_value())) return false;
    return document.tellsOnly(toldOf(bundle, instruction.has_value()), textsOf(task));
}
