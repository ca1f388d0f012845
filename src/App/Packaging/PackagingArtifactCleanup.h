#pragma once

#include "Bundle/Jobs/RecordingPlaces.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Time/Date.h"

#include <mutex>
#include <optional>
#include <set>

/// Where the ZIP of a failed processing run is now.
struct PackagingBuiltZIPRecovery {
    enum class Kind {
        durable,      ///< in the recovery folder
        original,     ///< where it was
        unavailable,  ///< there is none
    };

    Kind kind{};
    QString path;  ///< empty when unavailable

    bool operator==(const PackagingBuiltZIPRecovery&) const = default;
};

/// Decides about the files of one recording while it is made into a work bundle: they are removed once the library has
/// the bundle, and when packaging fails they wait in a recovery folder for the next attempt.
///
/// Files change their place in one step, so they are always whole in one of the two. Nothing in the task library is
/// touched, and of the recordings only the folder of this one. What can't be moved or removed stays where it is; no
/// function throws for it.
///
/// One object serves one attempt, from before the recording is read. Any thread may call it; share it with work that
/// may outlive the attempt.
class PackagingArtifactCleanup {
  public:
    /// All three free of links.
    struct Folders {
        QString captures;
        QString taskLibrary;
        QString packagingRecovery;
    };

    /// What waits for another attempt counts as at least as new as `now`, whatever the computer's clock says.
    PackagingArtifactCleanup(Folders folders, const QUuid& sessionID, Date now = {});

    /// Brings back what an earlier attempt has put into the recovery folder.
    void returnPreservedFiles();

    /// Puts the session folder into the recovery folder and tells where it is now: there or, when that failed, in its
    /// place. Nothing when there is none. Only the first call acts; later ones get the same answer.
    std::optional<QString> preserveRawEvidence();
    /// Puts the ZIP that was built from it there, too, and tells where that is now.
    PackagingBuiltZIPRecovery preserveBuiltZIPReliably(const QString& builtZIP);

    /// Removes the recording and the ZIP built from it, if `libraryZIP` really is a file in the library.
    void finishLibraryOwnership(const QString& temporaryZIP, const QString& libraryZIP);
    /// Removes the ZIP of a build that nobody waits for any more, or of which there is a copy.
    void discardLateBuild(const VantleBundleResult& build);

    /// Removes what has been waiting for `keptAfterFailure`, of all recordings but those that will be tried again.
    static void pruneExpiredRecovery(const QString& packagingRecovery, Date now,
                                     const std::set<QUuid>& neededSessionIDs);

  private:
    std::optional<QString> moveRawEvidence() const;
    void moveToRecovery(const QString& path, const QString& preserved) const;
    void removeTemporaryZIP(const QString& path) const;

    const Folders folders_;
    const Date startedAt_;
    const RecordingPlaces places_;
    const QString workingDirectory_;
    const QString recoveryDirectory_;
    const QString preservedEvidence_;
    std::mutex mutex_;
    std::optional<std::optional<QString>> rawEvidence_;  ///< the answer of the first call
};
