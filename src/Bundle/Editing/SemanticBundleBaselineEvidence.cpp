#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Editing/SemanticBundleBaselineError.h"
#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/FinalNarration.h"
#include "Bundle/TaskAssembly/Compiler/RecordingEvidence.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Text/Characters.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// Well below the size up to which BundleRiskScanner looks into texts.
constexpr qint64 longestSearchedText = 1 << 20;

/// Without those that may hold something private, or were too long to be searched for that.
RecordingEvidence::CopiedTexts copiedTexts(const VantleBundleInspection& source, const StopCheck& check) {
    const auto maySend = [](const AssetRecord& asset) {
        return asset.kind == u"clipboard.text" && asset.status == AssetRecord::Status::present &&
               asset.riskFindingRefs.empty() && asset.byteSize <= longestSearchedText;
    };
    RecordingEvidence::CopiedTexts texts;
    if (std::ranges::none_of(source.assetRecords, maySend)) return texts;
    const VantleArchiveIO archive(InputFile(source.archivePath), check);
    for (const AssetRecord& asset : source.assetRecords) {
        if (!maySend(asset)) continue;
        const QString text = QString::fromUtf8(archive.readEntry(asset.relativePath, asset.byteSize, check));
        texts[asset.id] = Text::firstCharacters(text, RecordingEvidence::copiedCharacters);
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
    if (!completeRecording) {
        task.intentEvidence = TaskAssembler::selectIntentEvidence(source.transcript);
        TaskAssembler::tellOfUnquotedNarration(task, source.transcript);
        return task;
    }
    task.intentEvidence.clear();
    for (const TranscriptSegment& segment : narration) {
        task.intentEvidence.push_back({.segmentID = segment.id,
                                       .startMs = segment.startMs,
                                       .endMs = segment.endMs,
                                       .text = segment.text,
                                       .localeIdentifier = segment.localeIdentifier,
                                       .provenance = u"transcript.jsonl#segment:"_s + uuidText(segment.id),
                                       .selectionReasons = {u"complete-recording"_s},
                                       .mayBeFromLoudspeakers = segment.mayBeFromLoudspeakers});
    }
    TaskAssembler::tellOfUnquotedNarration(task, source.transcript);
    auto& evidence = task.recordingContextEvidence.emplace();
    if (const auto& context = source.contextDocument) {
        evidence = RecordingEvidence::of(*context, copiedTexts(source, stop));
    }
    return task;
}
