#include "Agents/AgentDispatchClipboardError.h"

using namespace Qt::StringLiterals;

AgentDispatchClipboardError AgentDispatchClipboardError::sourceMissing(const QString& path) {
    return {Kind::sourceMissing, u"The validated vantle ZIP is missing: "_s + path};
}

AgentDispatchClipboardError AgentDispatchClipboardError::sourceChanged() {
    return {Kind::sourceChanged, u"The vantle ZIP changed after validation. Delivery was stopped."_s};
}

AgentDispatchClipboardError AgentDispatchClipboardError::snapshotHashMismatch() {
    return {Kind::snapshotHashMismatch, u"The persistent Work Bundle ZIP does not match the validated SHA-256."_s};
}

AgentDispatchClipboardError AgentDispatchClipboardError::clipboardChanged() {
    return {Kind::clipboardChanged,
            u"The clipboard changed while the work bundle was being checked. Nothing was copied."_s};
}

AgentDispatchClipboardError AgentDispatchClipboardError::pasteboardRejected() {
    return {Kind::pasteboardRejected, u"The system pasteboard did not accept the complete Work Bundle request."_s};
}
