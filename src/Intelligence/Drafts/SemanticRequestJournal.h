#pragma once

#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Models/Semantic/SemanticTaskOutcome.h"

#include <QUuid>

/// What is known of one request for a draft. It lies beside the background jobs, so that work which was interrupted
/// after the model had answered goes on without asking again.
///
/// Nothing here fails: a journal that can't be read or written costs another request, no more.
class SemanticRequestJournal {
  public:
    /// `folder` is that of the BackgroundWorkStore, which also removes the files when nobody needs them any more.
    SemanticRequestJournal(const QString& folder, const QUuid& taskID);

    /// The draft that was accepted for the very same input; nothing when there is none.
    std::optional<SemanticTaskCompiler::Compilation> acceptedDraft(const SemanticTaskCompiler::Input& input) const;

    void noteRequest(const SemanticTaskCompiler::Input& input) const;
    void noteAccepted(const SemanticTaskCompiler::Candidate& draft) const;
    /// Says why the request that was noted brought nothing.
    void recordFailureCategory(const QString& category) const;

  private:
    QUuid taskID_;
    QString path_;
    QString draftPath_;
};
