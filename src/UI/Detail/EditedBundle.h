#pragma once

#include "App/Library/UnsavedChanges.h"
#include "Bundle/Editing/VantleBundleDraft.h"
#include "UI/Detail/EditedText.h"

/// A work bundle with what the user has changed in it: the draft of the next revision, and the two texts. Those get
/// into the draft only when it is saved, since it takes no empty one, and the user may be about to write it anew.
struct EditedBundle {
    std::shared_ptr<const VantleBundleInspection> source;  ///< null until it is read
    std::optional<VantleBundleDraft> draft;                ///< none of a bundle that can't be edited
    EditedText taskInstruction;
    EditedText workflow;

    EditedBundle() = default;
    EditedBundle(std::shared_ptr<const VantleBundleInspection> bundle, bool canBeEdited);

    bool isChanged() const;
    bool hasMuchToLose() const;
    /// Why the texts can't be saved; empty when they can.
    QString textProblem() const;
    /// The user has emptied what added to the recorded steps: those hold alone again.
    bool leavesRecordedSteps() const;
    /// What is to be saved. Throws a VantleBundleDraftError.
    VantleBundleDraft draftWithTexts() const;

    /// The changes as they are kept on the disk; `folder` is the one in which the added files lie.
    UnsavedWork unsavedWork(const QString& folder) const;
    /// Makes these changes again, but for the added files.
    void takeUp(const UnsavedWork& work);
    void add(const std::vector<UnsavedFile>& files, const QString& folder);
    void discardChanges();
};
