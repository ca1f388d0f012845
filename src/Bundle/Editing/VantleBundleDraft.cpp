#include "Bundle/Editing/VantleBundleDraft.h"

#include "Bundle/Editing/VantleBundleDraftError.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Core/Files/Paths.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

VantleBundleDraft::VantleBundleDraft(std::shared_ptr<const VantleBundleInspection> source)
    : source_(std::move(source)),
      sourceTaskAuthority_(source_->taskMarkdown.value_or(QString())),
      sourceUserTaskInstruction_(VantleBundleUserAuthoredText::instruction(*source_)),
      sourceUserWorkflow_(VantleBundleUserAuthoredText::workflow(*source_)),
      title_(source_->manifest.title) {
    require(VantleBundleCapability::createRevision);
}

bool VantleBundleDraft::isDirty() const {
    return title_ != source_->manifest.title || !deletedScreenshotAssetIDs_.empty() || !supplements_.empty() ||
           !correctedWords_.empty() || userTaskInstruction_ || userWorkflow_;
}

void VantleBundleDraft::setTitle(const QString& title) {
    const QString trimmed = Text::trimmed(title);
    if (trimmed.isEmpty()) throw VantleBundleDraftError::titleIsEmpty();
    title_ = trimmed;
}

void VantleBundleDraft::markScreenshotDeleted(const QString& assetID) {
    require(VantleBundleCapability::removeScreenshot);
    requireScreenshot(assetID);
    deletedScreenshotAssetIDs_.insert(assetID);
}

void VantleBundleDraft::restoreScreenshot(const QString& assetID) {
    requireScreenshot(assetID);
    deletedScreenshotAssetIDs_.erase(assetID);
}

QString VantleBundleDraft::importSupplement(VantleBundleSupplementKind kind, const QString& path, Date importedAt,
                                            bool mayBeFromLoudspeakers, bool isUnfinished) {
    require(VantleBundleCapability::addSupplement);
    const QString id = u"user-supplement-"_s + QUuid::createUuid().toString(QUuid::WithoutBraces);
    supplements_.push_back({.id = id,
                            .kind = kind,
                            .sourcePath = Paths::clean(path),
                            .originalFileName = Paths::fileName(path),
                            .importedAt = importedAt,
                            .mayBeFromLoudspeakers = mayBeFromLoudspeakers,
                            .isUnfinished = isUnfinished});
    return id;
}

void VantleBundleDraft::setTranscript(const QString& supplementID, const std::optional<SpokenText>& transcript) {
    find(supplementID)->transcript = transcript;
}

std::optional<SpokenText> VantleBundleDraft::wordsIn(const QString& id) const {
    const auto added = std::ranges::find(supplements_, id, &VantleBundleSupplement::id);
    if (added != supplements_.end()) return added->transcript;
    const auto corrected = correctedWords_.find(id);
    if (corrected == correctedWords_.end()) return source_->wordsIn(id);
    return SpokenText{.words = corrected->second, .isCorrected = true};
}

void VantleBundleDraft::correctWords(const QString& id, const QString& words) {
    const auto added = std::ranges::find(supplements_, id, &VantleBundleSupplement::id);
    const std::optional<SpokenText> original = source_->wordsIn(id);
    if (added != supplements_.end()) {
        added->transcript = {.words = words, .isCorrected = true};
    } else if (original && original->words == words) {
        correctedWords_.erase(id);
    } else {
        correctedWords_[id] = words;
    }
}

void VantleBundleDraft::setDuration(const QString& supplementID, std::optional<qint64> durationMs) {
    find(supplementID)->durationMs = durationMs;
}

void VantleBundleDraft::removeSupplement(const QString& id) { supplements_.erase(find(id)); }

std::vector<VantleBundleSupplement>::iterator VantleBundleDraft::find(const QString& supplementID) {
    const auto found = std::ranges::find(supplements_, supplementID, &VantleBundleSupplement::id);
    if (found == supplements_.end()) throw VantleBundleDraftError::supplementNotFound(supplementID);
    return found;
}

void VantleBundleDraft::setUserTaskInstruction(const std::optional<QString>& text) {
    require(VantleBundleCapability::editUserTask);
    if (text && Text::isBlank(*text)) throw VantleBundleDraftError::taskInstructionIsEmpty();
    userTaskInstruction_ = text;
}

void VantleBundleDraft::setUserWorkflow(const std::optional<QString>& text) {
    require(VantleBundleCapability::editWorkflow);
    if (text && Text::isBlank(*text)) throw VantleBundleDraftError::workflowIsEmpty();
    userWorkflow_ = text;
}

void VantleBundleDraft::leaveOutUserTexts() {
    for (auto* text : {&sourceUserTaskInstruction_, &sourceUserWorkflow_, &userTaskInstruction_, &userWorkflow_}) {
        text->reset();
    }
}

void VantleBundleDraft::require(VantleBundleCapability capability) const {
    const auto& reason = source_->capabilities[capability].unavailableReason;
    if (reason) throw VantleBundleDraftError::capabilityUnavailable(capability, *reason);
}

void VantleBundleDraft::requireScreenshot(const QString& assetID) const {
    const auto isIt = [&](const VantleBundleMediaItem& item) {
        return item.kind == VantleBundleMediaKind::screenshot && Text::sameText(item.id, assetID);
    };
    if (std::ranges::none_of(source_->mediaItems, isIt)) throw VantleBundleDraftError::screenshotNotFound(assetID);
}
