#include "UI/Detail/TaskBundleDetailPresentation.h"

#include "Bundle/Archive/MessageAboutBundle.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Editing/UserAuthoredTask.h"
#include "Bundle/Editing/VantleBundleDraftError.h"
#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Files/FileError.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "Core/Text/WhiteSpace.h"
#include "UI/Detail/RecordedAction.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool isAboutMissingFile(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const FileError& failure) {
        return failure.kind() == FileError::Kind::missing;
    } catch (const std::exception&) {
        return false;
    }
}

/// Some titles end with a part of the name only: "Letters - Thunar" that of the "Thunar File Manager".
bool namesProgram(const QString& window, const QString& program) {
    const auto inWords = [](const QString& text) { return u' ' + text + u' '; };
    const QString end = window.section(u" - "_s, -1);
    const bool isNamedInPart = !end.isEmpty() && inWords(program).contains(inWords(end), Qt::CaseInsensitive);
    return isNamedInPart || window.contains(program, Qt::CaseInsensitive);
}

/// The window and its program, which many titles name as well, and the time.
QString whenAndWhere(const BundleTaskDocument::WorkflowStep& step) {
    const QString window = step.observedWindowTitle.value_or(QString()).simplified();
    const QString program = step.observedApplicationName.value_or(QString()).simplified();
    QStringList parts{window, AppText::formatDuration(step.startMs)};
    if (!namesProgram(window, program)) parts.insert(1, program);
    parts.removeAll(QString());
    return parts.join(u" · "_s);
}

/// A line for each thing, below the one that tells where.
QStringList whatWasDone(const BundleTaskDocument::WorkflowStep& step) {
    QStringList lines;
    const auto add = [&](const QString& text, bool isOther) {
        const QString line = u"    "_s + text;
        if (isOther || lines.isEmpty() || lines.back() != line) lines.append(line);
    };
    if (step.actionDetails) {
        for (const StepAction& action : *step.actionDetails) {
            add(recordedActionText(action), action.isOnlyPictured == true);
        }
    } else {
        for (const QString& words : step.actionsInWords()) add(recordedActionText(words), false);
    }
    return lines;
}

}  // namespace

QString TaskBundleDetailPresentation::initialTaskInstruction(const VantleBundleInspection& bundle) {
    namespace Stored = VantleBundleUserAuthoredText;
    if (const auto written = Stored::instruction(bundle)) return *written;
    const auto marked = Stored::markedTask(bundle);
    if (marked && !isInternalTaskProtocol(*marked)) return *marked;
    if (bundle.taskDocument) {
        const auto& baseline = bundle.taskDocument->semanticBaseline;
        return baseline ? baseline->taskInstructionText : QString();
    }
    const QString markdown = bundle.taskMarkdown.value_or(QString());
    return isInternalTaskProtocol(markdown) ? QString() : markdown;
}

QString TaskBundleDetailPresentation::initialWorkflow(const VantleBundleInspection& bundle) {
    if (const auto written = VantleBundleUserAuthoredText::workflow(bundle)) return *written;
    if (!bundle.taskDocument || !bundle.taskDocument->semanticBaseline) return {};
    return bundle.taskDocument->semanticBaseline->workflowText;
}

bool TaskBundleDetailPresentation::isInternalTaskProtocol(const QString& text) {
    const QString signs[] = {BundleTaskContract::soleInstructionAuthorityDeclaration(),
                             u"> AUTHORITATIVE INSTRUCTION:"_s, u"## Dispatch contract"_s, u"## Evidence boundary"_s};
    return std::ranges::any_of(signs, [&](const QString& sign) { return text.contains(sign); });
}

QString TaskBundleDetailPresentation::originalNarration(const VantleBundleInspection& bundle) {
    QStringList paragraphs;
    for (const TranscriptSegment& segment : finalNarration(bundle.transcript)) {
        QString text = Text::trimmed(segment.text);
        if (!isUsers(segment)) {
            text = AppText::bilingual(u"%1（可能来自扬声器，不作为你的要求）",
                                      u"%1 (may come from the loudspeakers; not taken for your words)", {text});
        } else if (segment.mayBeMisheard()) {
            text = AppText::bilingual(u"%1（可能听错）", u"%1 (may be misheard)", {text});
        }
        paragraphs.append(text);
    }
    return paragraphs.join("\n\n"_L1);
}

bool TaskBundleDetailPresentation::mayBeMisheard(const VantleBundleInspection& bundle) {
    return TranscriptionFailures::tellOfUncertainTranscript(bundle.manifest.failureReasons) &&
           !VantleBundleUserAuthoredText::instruction(bundle);
}

QString TaskBundleDetailPresentation::missingWords(const VantleBundleInspection& bundle) {
    if (!bundle.taskDocument) return {};
    BundleTaskDocument task = *bundle.taskDocument;
    task.intentEvidence = TaskAssembler::quoteNarration(bundle.transcript);
    const auto failure = RecordingTaskOrganizer::missingWords(task);
    return failure ? failure->message() : QString();
}

QString TaskBundleDetailPresentation::observedActions(const BundleTaskDocument& task) {
    QStringList lines;
    int number = 0;
    for (const auto& step : UserAuthoredTask::recordedSteps(task)) {
        lines.append(QString::number(++number) + ". "_L1 + whenAndWhere(step));
        lines.append(whatWasDone(step));
    }
    return lines.join(u'\n');
}

QString TaskBundleDetailPresentation::readOnlyReason(const VantleBundleInspection& bundle, const QUuid& taskID) {
    if (bundle.manifest.bundleID != taskID) {
        return AppText::bilingual(
            u"这条库记录与 ZIP 内的工作包身份不一致。内容可以查看，但为避免修订串到另一个工作包，已禁止编辑和升级。",
            u"This library record does not match the bundle identity inside the ZIP. You can review it, but editing "
            u"and upgrading are disabled to prevent a cross-bundle revision.");
    }
    const auto& reason = bundle.capabilities[VantleBundleCapability::createRevision].unavailableReason;
    return reason ? userFacingCapabilityReason(*reason) : QString();
}

QString TaskBundleDetailPresentation::userFacingReadError(const std::exception_ptr& error, const QString& title) {
    try {
        std::rethrow_exception(error);
    } catch (const VantleBundleInspectionError& failure) {
        if (failure.kind() == VantleBundleInspectionError::Kind::archiveChanged) {
            return AppText::bilingual(u"工作包在读取期间发生了变化，请重新打开。",
                                      u"The bundle changed while it was being read. Reopen it and try again.");
        }
    } catch (const std::exception&) {  // NOLINT(bugprone-empty-catch): told below
    }
    return AppText::bilingual(u"内容无法安全读取：%1", u"The content could not be read safely: %1",
                              {messageAboutBundle(title, error)});
}

QString TaskBundleDetailPresentation::userFacingEditError(const std::exception_ptr& error) {
    using Kind = VantleBundleDraftError::Kind;
    try {
        std::rethrow_exception(error);
    } catch (const VantleBundleDraftError& failure) {
        if (failure.reason()) return userFacingCapabilityReason(*failure.reason());
        if (failure.kind() == Kind::taskInstructionIsEmpty) return taskInstructionIsEmpty();
        if (failure.kind() == Kind::workflowIsEmpty) return workflowIsEmpty();
    } catch (const std::exception&) {  // NOLINT(bugprone-empty-catch): told below
    }
    return AppText::bilingual(u"这项修改没有加入草稿：%1", u"This change was not added to the draft: %1",
                              {messageOf(error)});
}

bool TaskBundleDetailPresentation::isAboutChangedFile(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const VantleBundleRevisionError& failure) {
        return failure.kind() == VantleBundleRevisionError::Kind::sourceArchiveChanged;
    } catch (const std::exception&) {
        return false;
    }
}

QString TaskBundleDetailPresentation::userFacingSaveError(const std::exception_ptr& error, const QString& title) {
    if (isAboutChangedFile(error)) {
        return AppText::bilingual(
            u"新版本没有生成：其他程序改动了这个工作包的文件。请重新打开，再继续刚才的改动。",
            u"The new version was not created: another program has changed this work bundle's file. Reopen it and "
            u"continue your changes there.");
    }
    if (isAboutMissingFile(error)) {
        return AppText::bilingual(u"新版本没有生成：%1", u"The new version was not created: %1",
                                  {messageAbout(title, error)});
    }
    return AppText::bilingual(u"新版本没有生成，原工作包保持不变：%1",
                              u"The new version was not created. The original bundle is unchanged: %1",
                              {messageAbout(title, error)});
}

QString TaskBundleDetailPresentation::taskInstructionIsEmpty() {
    return AppText::bilingual(u"任务说明不能为空。", u"The task instruction cannot be empty.");
}

QString TaskBundleDetailPresentation::workflowIsEmpty() {
    return AppText::bilingual(u"操作步骤不能为空。", u"The workflow steps cannot be empty.");
}
