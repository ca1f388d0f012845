#include "Agents/AgentDispatchClipboard.h"

#include "Agents/AgentDispatchClipboardError.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Core/Async/Background.h"
#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "Platform/ClipboardReader.h"

#include <QThread>

#include <algorithm>

namespace {

using Failure = AgentDispatchClipboardError;

/// The identity of the ZIP, proven to have the content that was validated.
FileIdentity verifiedIdentity(const QString& path, const QString& archiveSHA256, const std::stop_token& stop) {
    if (!Files::isFile(path)) throw Failure::sourceMissing(path);
    const InputFile archive(path);
    if (VantleFileHash::hexDigest(archive, stop) != archiveSHA256) throw Failure::snapshotHashMismatch();
    if (!archive.isUnchanged()) throw Failure::sourceChanged();
    return archive.identity();
}

/// An agent obeys the request, so the name of a file must not be able to add lines to it.
bool staysOnOneLine(const QString& path) {
    return std::ranges::none_of(path, [](QChar unit) {
        return unit.category() == QChar::Other_Control || unit.category() == QChar::Separator_Line ||
               unit.category() == QChar::Separator_Paragraph;
    });
}

/// False when the request is not there, or no longer for the right file; then it does not stay.
bool write(AgentClipboardFileCommit& commit, Clipboard& clipboard, std::optional<qint64> expectedChangeCount) {
    const auto changeCount = clipboard.write(commit.expectedPrompt, expectedChangeCount);
    if (!changeCount) return false;
    commit.changeCount = *changeCount;
    commit.isKeptByOther = false;
    if (AgentDispatchClipboard::identitiesMatch(commit)) return true;
    AgentDispatchClipboard::withdrawPayload(commit, clipboard);
    return false;
}

struct Pasted {
    std::optional<QString> text;
    bool isCoveredByLockScreen = false;
};

/// What the user would paste into other programs. Blocks.
Pasted whatIsPasted(const std::stop_token& stop) {
    using namespace std::chrono_literals;
    // On a busy computer, whoever keeps the request may take long to say so. Then it is there all the same.
    constexpr auto patience = 5s;
    // Clipboard managers need a moment to fill a clipboard that was emptied.
    const auto filledBy = std::chrono::steady_clock::now() + 2s;
    for (;;) {
        ClipboardReader reader(patience, {}, stop);
        if (reader.isCoveredByLockScreen()) return {.isCoveredByLockScreen = true};
        const bool isFilled = reader.source() || std::chrono::steady_clock::now() > filledBy;
        if (isFilled || stop.stop_requested()) return {.text = reader.text()};
        QThread::msleep(50);
    }
}

}  // namespace

Async<AgentClipboardFileCommit> AgentDispatchClipboard::commitArchive(QString path, QString archiveSHA256,
                                                                      Clipboard& clipboard,
                                                                      std::optional<qint64> expectedChangeCount) {
    if (!expectedChangeCount) expectedChangeCount = clipboard.changeCount();
    path = Paths::clean(path);
    if (!staysOnOneLine(path)) throw Failure::pasteboardRejected();
    const auto verify = [path, archiveSHA256](const std::stop_token& stop) {
        return verifiedIdentity(path, archiveSHA256, stop);
    };
    AgentClipboardFileCommit commit{.sourcePath = path,
                                    .expectedArchiveSHA256 = archiveSHA256,
                                    .expectedPrompt = BundleTaskContract::requestFor(path),
                                    .sourceIdentity = co_await inBackground(verify)};
    if (clipboard.changeCount() != *expectedChangeCount) throw Failure::clipboardChanged();
    if (!write(commit, clipboard, expectedChangeCount)) throw Failure::pasteboardRejected();
    co_return commit;
}

Async<AgentClipboardFileCommit> AgentDispatchClipboard::commitValidatedExport(
    VantleExportedArchive exportedArchive, Clipboard& clipboard, std::optional<qint64> expectedChangeCount) {
    if (!exportedArchive.identitiesMatch()) throw Failure::sourceChanged();
    AgentClipboardFileCommit commit = co_await commitArchive(exportedArchive.exportPath, exportedArchive.archiveSHA256,
                                                             clipboard, expectedChangeCount);
    commit.exportedArchive = std::move(exportedArchive);
    if (identitiesMatch(commit)) co_return commit;
    withdrawPayload(commit, clipboard);
    throw Failure::sourceChanged();
}

std::optional<AgentClipboardFileCommit> AgentDispatchClipboard::recommitSnapshot(AgentClipboardFileCommit commit,
                                                                                 Clipboard& clipboard) {
    const bool isWritten = identitiesMatch(commit) && write(commit, clipboard, std::nullopt);
    return isWritten ? std::optional(std::move(commit)) : std::nullopt;
}

bool AgentDispatchClipboard::identitiesMatch(const AgentClipboardFileCommit& commit) {
    return Files::identity(commit.sourcePath) == commit.sourceIdentity &&
           (!commit.exportedArchive || commit.exportedArchive->identitiesMatch());
}

bool AgentDispatchClipboard::ownsPayload(const AgentClipboardFileCommit& commit, const Clipboard& clipboard) {
    return clipboard.changeCount() == commit.changeCount &&
           (commit.isKeptByOther || clipboard.writtenText() == commit.expectedPrompt);
}

Async<std::optional<AgentClipboardFileCommit>> AgentDispatchClipboard::followPayload(AgentClipboardFileCommit commit,
                                                                                     const Clipboard& clipboard) {
    while (clipboard.writtenText() != commit.expectedPrompt || !ownsPayload(commit, clipboard)) {
        const qint64 changeCount = clipboard.changeCount();
        const Pasted pasted = co_await inBackground(whatIsPasted);
        if (clipboard.changeCount() != changeCount) continue;
        if (pasted.isCoveredByLockScreen) break;
        if (pasted.text != commit.expectedPrompt) co_return std::nullopt;
        commit.changeCount = changeCount;
        commit.isKeptByOther = true;
        break;
    }
    co_return commit;
}

void AgentDispatchClipboard::withdrawPayload(const AgentClipboardFileCommit& commit, Clipboard& clipboard) {
    // An empty text, since a clipboard manager would put the request back on an empty clipboard
    if (ownsPayload(commit, clipboard)) clipboard.write({}, commit.changeCount);
}
