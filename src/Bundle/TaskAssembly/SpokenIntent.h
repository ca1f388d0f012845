#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// How much a recording tells of what its user wants, in the user's own words. Words that may have come from the
/// loudspeakers are not theirs.
class SpokenIntent {
  public:
    explicit SpokenIntent(const VantleBundleBuildRequest& recording);

    /// What an agent must know about the words before it acts on them.
    std::vector<BundleTaskDocument::KnownUnknown> knownUnknowns() const;
    /// Why the words alone don't make the task ready.
    std::vector<QString> reasonCodes() const;

    /// Whether a gap in the evidence is one in the words, of which the known unknowns tell.
    static bool isAbout(const BundleEvidenceGap& gap);

    /// Whether the task lacks all words because nobody has made a text of the sound.
    static bool isOnlyRecorded(const BundleTaskDocument& task);
    /// Such a narration is no obstacle any more once the user has written the task, and can still complete it.
    static void tellBesideUsersText(BundleTaskDocument& task);
    /// What the user has written since stands in for the words that may be misheard.
    static void tellOfCorrection(BundleTaskDocument& task);

  private:
    BundleTaskDocument::KnownUnknown whyNothingWasSaid() const;
    bool mayBeMisheard() const;
    bool isLost() const;

    bool heardAnything_;
    bool userSpoke_;
    bool hasIntent_;
    bool hasDoubtfulWords_;
    std::vector<QString> failures_;  ///< of the transcription
};
