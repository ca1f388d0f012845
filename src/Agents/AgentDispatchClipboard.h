#pragma once

#include "Bundle/Library/VantleExportedArchive.h"
#include "Core/Async/Async.h"
#include "Platform/Clipboard.h"

/// One write of a request to the clipboard, and the ZIP that the request names.
struct AgentClipboardFileCommit {
    QString sourcePath;
    QString expectedArchiveSHA256;
    QString expectedPrompt;  ///< the request, to the letter
    FileIdentity sourceIdentity;
    qint64 changeCount = 0;                                ///< of the clipboard, when the request came there
    bool isKeptByOther = false;                            ///< a clipboard manager has taken the request over
    std::optional<VantleExportedArchive> exportedArchive;  ///< when the ZIP is an exported one

    bool operator==(const AgentClipboardFileCommit&) const = default;
};

/// Hands a work bundle over by the clipboard: a short request that names the ZIP by its path, for the user to paste
/// into an agent.
///
/// The request gets there only when the ZIP is the very file that was validated, and never in place of something that
/// the user has copied since the delivery began. For the interface thread.
namespace AgentDispatchClipboard {

/// Writes the request for a ZIP, which is hashed in the background. `expectedChangeCount` is the clipboard's when the
/// delivery began; absent: now. Throws AgentDispatchClipboardError, or FileError when the ZIP can't be read.
Async<AgentClipboardFileCommit> commitArchive(QString path, QString archiveSHA256, Clipboard& clipboard,
                                              std::optional<qint64> expectedChangeCount = {});
/// The same for a ZIP that was exported from the library.
Async<AgentClipboardFileCommit> commitValidatedExport(VantleExportedArchive exportedArchive, Clipboard& clipboard,
                                                      std::optional<qint64> expectedChangeCount = {});

/// Writes the same request again, over whatever the clipboard holds. Nothing when the ZIP has changed or the clipboard
/// refuses.
std::optional<AgentClipboardFileCommit> recommitSnapshot(AgentClipboardFileCommit commit, Clipboard& clipboard);

/// True while the ZIP is the file that the request was written for.
bool identitiesMatch(const AgentClipboardFileCommit& commit);
/// True while nothing was copied since the request came to the clipboard.
bool ownsPayload(const AgentClipboardFileCommit& commit, const Clipboard& clipboard);

/// The commit as it stands now; nothing when other programs paste something else. Clipboard managers copy what they
/// find once more in their own name, which leaves the request as good as it was. While a lock screen covers the
/// clipboard, nobody can paste or copy, and the commit stays.
Async<std::optional<AgentClipboardFileCommit>> followPayload(AgentClipboardFileCommit commit,
                                                             const Clipboard& clipboard);

/// Takes the request back; other programs then paste nothing. What was copied since stays.
void withdrawPayload(const AgentClipboardFileCommit& commit, Clipboard& clipboard);

}  // namespace AgentDispatchClipboard
