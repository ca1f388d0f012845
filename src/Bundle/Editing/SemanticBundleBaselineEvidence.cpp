#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/Compiler/RecordingEvidence.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Bundle/TaskAssembly/KnownUnknowns.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Secrets.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// Well below the size up to which BundleRiskScanner looks into texts.
constexpr qint64 longestSearchedText = 1 << 20;

/// Without those that may hold a secret, or were too long to be searched for one. Whose address a text holds is often
/// just what the task is about.
RecordingEvidence::CopiedTexts copiedTexts(const VantleBundleInspection& source, const StopCheck& check) {
    std::set<QString, Text::Less> harmless;
    for (const RiskFinding& finding : source.manifest.riskFindings) {
        if (finding.severity == RiskFinding::Severity::notice) harmless.insert(finding.id);
    }
    const auto maySend = [&](const AssetRecord& asset) {
        return asset.kind == u"clipboard.text" && asset.status == AssetRecord::Status::present &&
               asset.byteSize <= longestSearchedText &&
               std::ranges::all_of(asset.riskFindingRefs, [&](const QString& id) { return harmless.contains(id); });
    };
    RecordingEvidence::CopiedTexts texts;
    if (std::ranges::none_of(source.assetRecords, maySend)) return texts;
    const VantleArchiveIO archive(InputFile(source.archivePath), check);
    for (const AssetRecord& asset : source.assetRecords) {
        if (!maySend(asset)) continue;
        const QString text = QString::fromUtf8(archive.readEntry(asset.relativePath, asset.byteSize, check));
        // The findings may be older than what is known of secrets today.
        if (!Secrets::isIn(text)) texts[asset.id] = Text::firstCharacters(text, RecordingEvidence::copiedCharacters);
    }
    return texts;
}

}  // namespace

BundleTaskDocument SemanticBundleBaselineWriter::taskForCompilation(const VantleBundleInspection& source,
                                                                    bool completeRecording, std::stop_token stop) {
    const std::vector<TranscriptSegment> narration = finalNarration(source.transcript);
    std::set<QUuid> ids;
    for (const TranscriptSegment& segment : narration) ids.insert(segment.id);
    if (!source.taskDocument || source.integrityStatus != VantleBundleIntegrityStatus::verified ||
        source.taskDocument->format.version != 4 || ids.size() != narration.size()) {
        throw SemanticBundleBaselineError(SemanticBundleBaselineError::Kind::unreadableTask);
    }
    BundleTaskDocument task = *source.taskDocument;
    task.intentEvidence = completeRecording ? TaskAssembler::quoteNarration(source.transcript)
                                            : TaskAssembler::selectIntentEvidence(source.transcript);
    tellOfUnquotedNarration(task, source.transcript);
    if (!completeRecording) return task;
    auto& evidence = task.recordingContextEvidence.emplace(RecordingTaskOrganizer::addedNotes(task));
    if (const auto& context = source.contextDocument) {
        std::ranges::move(RecordingEvidence::of(*context, copiedTexts(source, stop)), std::back_inserter(evidence));
    }
    return task;
}
