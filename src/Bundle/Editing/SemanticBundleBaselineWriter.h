#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"
#include "Core/Error.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"

#include <stop_token>

/// The draft of a language model was not written into a work bundle. The bundle is as it was.
class SemanticBundleBaselineError final : public Error {
  public:
    enum class Kind {
        verificationMismatch,     ///< the new bundle is not what was written
        unreadableTask,           ///< the bundle does not hold what a draft has to rest on
        rejectedCandidate,        ///< the draft does not fit this bundle
        inconsistentCompilation,  ///< its texts are not those of its statements
    };

    explicit SemanticBundleBaselineError(Kind kind, const QString& detail = {});

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

/// Puts an accepted draft of a language model into a work bundle. The bundle keeps its identity and all evidence;
/// TASK.md and WORKFLOW.md are told anew, and what the recording itself shows of the task stays in task.json as its
/// baseline.
///
/// All functions throw SemanticBundleBaselineError.
class SemanticBundleBaselineWriter {
  public:
    /// All work is done in `temporaryFolder`, which exists and is private.
    explicit SemanticBundleBaselineWriter(QString temporaryFolder) : temporaryFolder_(std::move(temporaryFolder)) {}

    /// Makes `zipPath`, a new file in the temporary folder, from a bundle that stays as it is. A reader has looked at
    /// it before anybody gets it; after a failure there is none. Blocks its thread. Throws what inspecting a bundle
    /// throws, also when the old one is no longer the one that was inspected, and FileError.
    VantleBundleResult write(const SemanticTaskCompiler::Compilation& draft, const VantleBundleInspection& source,
                             const QString& zipPath, std::stop_token stop = {}) const;

    /// The task with the evidence for a draft: the whole recording, or the selection that older drafts rest on. Reads
    /// copied texts from the archive, and throws what that throws.
    static BundleTaskDocument taskForCompilation(const VantleBundleInspection& source, bool completeRecording,
                                                 std::stop_token stop = {});

    /// The task with the draft in place of its objective, steps and criteria, if the draft still stands the test
    /// against this very task. `sourceArchiveSHA256` is that of the bundle it belongs to.
    static BundleTaskDocument applying(const SemanticTaskCompiler::Compilation& draft, BundleTaskDocument task,
                                       const QString& sourceArchiveSHA256);

  private:
    QString temporaryFolder_;
};
