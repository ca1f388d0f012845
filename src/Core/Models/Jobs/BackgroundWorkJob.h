#pragma once

#include "Core/Error.h"
#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Models/Library/VantleTaskRecord.h"

/// One unit of work outside the user's flow that survives a restart: a finished recording to transcribe and package,
/// or a task of the library to organise with AI.
struct BackgroundWorkJob {
    enum class Phase { queued, waitingForResources, transcribing, organizing, saving, completed, failed, paused };

    QUuid id;
    QString title;
    VantleTaskTitleOrigin titleOrigin{};
    Date createdAt;
    Phase phase{};
    std::optional<QUuid> recoveryEntryID;    ///< the trash entry that the recording came back from
    bool keepPartialTranscription = false;   ///< go on with what is transcribed
    std::optional<QUuid> resultID;           ///< the task that the job made
    std::optional<QUuid> committedResultID;  ///< the same once it was seen in the library or in the trash
    std::optional<qint64> resultVersion;
    std::optional<qint64> seenResultVersion;  ///< the result that the user was shown last
    std::optional<QString> errorCategory;
    std::optional<QString> errorMessage;  ///< for the user
    qint64 retryCount = 0;
    std::optional<VantleBundleResult> inputArtifact;
    std::optional<QString> inputSHA256;
    std::optional<QString> outputSHA256;
    std::optional<QUuid> sourceTaskID;        ///< the task to organise; absent for a recording
    std::optional<QUuid> requestOriginJobID;  ///< the earlier job whose request this one repeats
    std::optional<VantleBundleRevisionResult> derivedInput;

    /// A new job: a language model shall organise this task of the library.
    static BackgroundWorkJob toOrganize(const QUuid& taskID, const QString& title, Date now);

    /// It rests until the keyring is open, for this reason.
    void waitForKeyring(const QString& reason);

    /// True for an AI revision whose answer did not arrive, or not whole, and which has no result.
    bool canExplicitlyRestartTimedOutRevision() const;

    bool operator==(const BackgroundWorkJob&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<BackgroundWorkJob::Phase> {
    static constexpr std::array texts{"queued", "waitingForResources", "transcribing", "organizing",
                                      "saving", "completed",           "failed",       "paused"};
};

/// Queued or being worked on. After a restart, an active job is found paused.
bool isActive(BackgroundWorkJob::Phase phase);

/// For speech resources that can't be had now, as far as is known.
bool waitsInVain(const BackgroundWorkJob& job);

/// For the user, who has yet to open the keyring with the key for the language model. The job tells that.
bool waitsForKeyring(const BackgroundWorkJob& job);

/// A step of a job failed with a message of its own.
class BackgroundWorkFailure final : public Error {
  public:
    using Error::Error;
};
