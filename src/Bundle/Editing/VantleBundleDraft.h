#pragma once

#include "Bundle/Editing/VantleBundleSupplement.h"
#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Core/Text/Canonical.h"

#include <map>
#include <memory>
#include <set>

/// What a user has changed in one work bundle and not saved yet.
///
/// Only changes that VantleBundleRevisionWriter can carry out get in; the others throw a VantleBundleDraftError and
/// leave the draft as it was. No file is read or written. A draft is a value, and cheap to copy.
class VantleBundleDraft {
  public:
    using AssetIDs = std::set<QString, Text::Less>;

    /// Throws for a bundle that can't be edited.
    explicit VantleBundleDraft(std::shared_ptr<const VantleBundleInspection> source);

    const VantleBundleInspection& source() const { return *source_; }
    /// TASK.md of the source, as it is there.
    const QString& sourceTaskAuthority() const { return sourceTaskAuthority_; }
    /// What the user wrote about the task and its steps when an earlier revision was made, unless it is left out.
    const std::optional<QString>& sourceUserTaskInstruction() const { return sourceUserTaskInstruction_; }
    const std::optional<QString>& sourceUserWorkflow() const { return sourceUserWorkflow_; }

    const QString& title() const { return title_; }
    const AssetIDs& deletedScreenshotAssetIDs() const { return deletedScreenshotAssetIDs_; }
    const std::vector<VantleBundleSupplement>& supplements() const { return supplements_; }
    /// The user's new texts; nothing keeps those of the source.
    const std::optional<QString>& userTaskInstruction() const { return userTaskInstruction_; }
    const std::optional<QString>& userWorkflow() const { return userWorkflow_; }

    /// What the user has corrected of the words in recordings that the source has already, by their assets.
    const std::map<QString, QString>& correctedWords() const { return correctedWords_; }
    /// What is said in a recording of the source or of this draft; nothing when nobody knows.
    std::optional<SpokenText> wordsIn(const QString& id) const;

    /// True when saving would change anything.
    bool isDirty() const;

    /// White space around it goes.
    void setTitle(const QString& title);
    void markScreenshotDeleted(const QString& assetID);
    void restoreScreenshot(const QString& assetID);
    /// Returns the new supplement's id.
    QString importSupplement(VantleBundleSupplementKind kind, const QString& path, Date importedAt,
                             bool mayBeFromLoudspeakers = false, bool isUnfinished = false);
    /// What is said in a sound file.
    void setTranscript(const QString& supplementID, const std::optional<SpokenText>& transcript);
    /// The user knows better what is said in a recording, of the source or of this draft.
    void correctWords(const QString& id, const QString& words);
    void setDuration(const QString& supplementID, std::optional<qint64> durationMs);
    void removeSupplement(const QString& id);
    /// Nothing takes the user's text back. A text is kept as it is, white space included, but may not be blank.
    void setUserTaskInstruction(const std::optional<QString>& text);
    void setUserWorkflow(const std::optional<QString>& text);
    /// The revision tells the task without any text of the user's, as the recording or a language model does.
    void leaveOutUserTexts();
    /// The revision takes over no text for agents that people don't see: the source was written elsewhere.
    void tellAnew() { isToldAnew_ = true; }
    bool isToldAnew() const { return isToldAnew_; }

  private:
    std::vector<VantleBundleSupplement>::iterator find(const QString& supplementID);
    void require(VantleBundleCapability capability) const;
    void requireScreenshot(const QString& assetID) const;

    std::shared_ptr<const VantleBundleInspection> source_;
    QString sourceTaskAuthority_;
    std::optional<QString> sourceUserTaskInstruction_;
    std::optional<QString> sourceUserWorkflow_;
    QString title_;
    AssetIDs deletedScreenshotAssetIDs_;
    std::vector<VantleBundleSupplement> supplements_;
    std::map<QString, QString> correctedWords_;
    std::optional<QString> userTaskInstruction_;
    std::optional<QString> userWorkflow_;
    bool isToldAnew_ = false;
};
