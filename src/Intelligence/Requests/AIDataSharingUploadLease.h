#pragma once

#include "Core/Async/UntilStopped.h"
#include "Intelligence/Requests/AIDataSharingConsentError.h"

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
