#pragma once

#include "Agents/AgentDispatchClipboard.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Bundle/Readiness/VantleSinglePasteContentReadiness.h"
#include "Core/Models/Library/VantleTaskRecord.h"

/// Proof that the ZIP of a task may be handed over, as long as it has this content.
struct VantleValidatedSinglePasteArchive {
    QString archiveSHA256;
    QUuid bundleID;                                        ///< the task's too
    std::optional<VantleDeliveryContext> deliveryContext;  ///< where the recorded work landed
    bool requiresNoNarrationConfirmation = false;          ///< the user has to explain the task to the agent

    bool operator==(const VantleValidatedSinglePasteArchive&) const = default;
};

/// Whether a task of the library may be handed to an agent by one paste, and if not, why.
struct VantleSinglePasteQualification {
    enum class Kind {
        eligible,
        upgradeRequired,  ///< it has to be told anew: it was made for an earlier format or request, or elsewhere
        contentNotReady,
        invalid,
    };

    Kind kind{};
    /// The format version to be upgraded, which one from elsewhere lacks; or a sentence for the user that says what is
    /// invalid.
    QString detail;
    std::optional<VantleValidatedSinglePasteArchive> archive;    ///< of an eligible task
    std::optional<VantleSinglePasteContentReadiness> readiness;  ///< what the content lacks

    bool operator==(const VantleSinglePasteQualification&) const = default;
};

/// Hands a task of the library to an agent by one paste: the clipboard gets a short request that names the task's ZIP
/// where it lies.
///
/// First the ZIP has to qualify. The proof that comes of it holds for one content of the ZIP, and copying checks that
/// content again. For the interface thread; the reading happens in the background.
class SinglePasteHandOff {
  public:
    /// The temporary folder is private and exists, see VantleBundleInspector.
    SinglePasteHandOff(const TaskLibraryStore& library, QString temporaryFolder);

    /// Never throws: every problem is an answer. Only the first look at a content is long.
    Async<VantleSinglePasteQualification> singlePasteQualification(QUuid id);

    /// Puts the request on the clipboard, unless anybody has copied something since its count was
    /// `expectedChangeCount`. Throws TaskLibraryError, or FileError when the ZIP can't be read.
    Async<AgentClipboardFileCommit> copyToPasteboard(QUuid id, VantleValidatedSinglePasteArchive validatedArchive,
                                                     Clipboard& clipboard, qint64 expectedChangeCount) const;

  private:
    /// What an inspection found out about one content.
    struct CachedSinglePasteAssessment {
        QUuid bundleID;
        VantleSinglePasteArchiveAssessment assessment;
        std::optional<VantleDeliveryContext> deliveryContext;
    };

    static CachedSinglePasteAssessment inspect(const QString& zipPath, const QString& archiveSHA256,
                                               const QString& temporaryFolder, const std::stop_token& stop);
    Async<VantleSinglePasteQualification> qualify(QUuid id);

    const TaskLibraryStore& library_;
    const QString temporaryFolder_;
    std::map<QString, CachedSinglePasteAssessment> assessments_;  // by the hash of the content
};
