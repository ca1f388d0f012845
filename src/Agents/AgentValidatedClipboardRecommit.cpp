#include "Agents/AgentValidatedClipboardRecommit.h"

#include "Agents/AgentDispatchClipboardError.h"

AgentValidatedClipboardRecommit::AgentValidatedClipboardRecommit(
    Clipboard& clipboard, std::function<Async<AgentClipboardFileCommit>()> writer)
    : clipboard_(clipboard), writer_(std::move(writer)) {}

Async<> AgentValidatedClipboardRecommit::recommit() {
    if (latestCommit_) {
        // Without success the proof below says why.
        if (auto again = AgentDispatchClipboard::recommitSnapshot(*latestCommit_, clipboard_)) latestCommit_ = again;
    } else if (!isInvalidated_) {
        latestCommit_ = co_await writer_();
    }
    co_await validateForPromptPaste();
}

Async<> AgentValidatedClipboardRecommit::validateForPromptPaste() {
    using Failure = AgentDispatchClipboardError;
    if (!latestCommit_) throw Failure::clipboardChanged();
    const auto current = co_await AgentDispatchClipboard::followPayload(*latestCommit_, clipboard_);
    const bool isSameFile = AgentDispatchClipboard::identitiesMatch(*latestCommit_);
    if (current) latestCommit_ = current;
    if (current && isSameFile) co_return;
    revokeIfOwned();
    throw isSameFile ? Failure::clipboardChanged() : Failure::sourceChanged();
}

void AgentValidatedClipboardRecommit::revokeIfOwned() {
    if (latestCommit_) AgentDispatchClipboard::withdrawPayload(*latestCommit_, clipboard_);
    latestCommit_.reset();
    isInvalidated_ = true;
}
