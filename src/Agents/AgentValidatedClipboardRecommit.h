#pragma once

#include "Agents/AgentDispatchClipboard.h"

#include <functional>

/// One delivery's right to the clipboard: the request that names its ZIP stays there no longer than this object lives,
/// unless the program ends, and only while the ZIP is the file that was validated. What the user has copied since is
/// never touched. For the interface thread.
class AgentValidatedClipboardRecommit {
  public:
    /// `writer` puts the request on the clipboard for the first time.
    AgentValidatedClipboardRecommit(Clipboard& clipboard, std::function<Async<AgentClipboardFileCommit>()> writer);
    ~AgentValidatedClipboardRecommit() { revokeIfOwned(); }
    Q_DISABLE_COPY_MOVE(AgentValidatedClipboardRecommit)

    /// Writes the request; the second time over whatever the clipboard holds. Throws what the writer throws, and what
    /// `validateForPromptPaste` throws.
    Async<> recommit();
    /// Proves that the user would paste the request for the right file. If not, the request is taken back, for good,
    /// and an AgentDispatchClipboardError tells what has changed.
    Async<> validateForPromptPaste();
    /// Takes the request back.
    void revokeIfOwned();
    /// Leaves the request where it is for good.
    void leave() { latestCommit_.reset(); }

  private:
    Clipboard& clipboard_;
    const std::function<Async<AgentClipboardFileCommit>()> writer_;
    std::optional<AgentClipboardFileCommit> latestCommit_;  ///< none before it is written and after it was taken back
    bool isInvalidated_ = false;
};
