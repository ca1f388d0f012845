#pragma once

#include "Core/Error.h"

/// The request for a work bundle was not put on the clipboard.
class AgentDispatchClipboardError final : public Error {
  public:
    enum class Kind {
        sourceMissing,
        sourceChanged,         ///< the ZIP is no longer the file that was validated
        snapshotHashMismatch,  ///< its content is not what was validated
        clipboardChanged,      ///< somebody copied meanwhile, and that was left alone
        pasteboardRejected,
    };

    static AgentDispatchClipboardError sourceMissing(const QString& path);
    static AgentDispatchClipboardError sourceChanged();
    static AgentDispatchClipboardError snapshotHashMismatch();
    static AgentDispatchClipboardError clipboardChanged();
    static AgentDispatchClipboardError pasteboardRejected();

    Kind kind() const { return kind_; }

  private:
    AgentDispatchClipboardError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
