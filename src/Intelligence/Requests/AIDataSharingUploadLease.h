#pragma once

#include "Core/Async/UntilStopped.h"
#include "Core/Error.h"

/// Nothing was sent, because the user does not want it or could not be asked.
class AIDataSharingConsentError final : public Error {
  public:
    enum class Kind {
        declined,  ///< also when consent was withdrawn while something was being sent
        invalidDestination,
    };

    explicit AIDataSharingConsentError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};

/// The user's consent to an upload. It ends when the user withdraws it, and the upload with it.
class AIDataSharingUploadLease {
  public:
    explicit AIDataSharingUploadLease(std::stop_token revocation) : revocation_(std::move(revocation)) {}

    /// Throws AIDataSharingConsentError `declined` when the consent has ended.
    void checkBeforeSend() const {
        if (revocation_.stop_requested()) throw AIDataSharingConsentError(AIDataSharingConsentError::Kind::declined);
    }

    /// Awaits the upload. Throws what it throws, and AIDataSharingConsentError `declined` as soon as the consent ends.
    template <typename T>
    Async<T> performUpload(Async<T> upload) const {
        checkBeforeSend();
        auto result = co_await untilStopped(revocation_, std::move(upload)).result();
        checkBeforeSend();
        co_return result.take();
    }

  private:
    std::stop_token revocation_;
};
