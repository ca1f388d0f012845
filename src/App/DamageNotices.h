#pragma once

#include "App/Notices.h"
#include "Bundle/Library/TaskLibraryStore.h"

/// Tells the user, when the application starts, which of its files can't be read, and what has become of them. For the
/// interface thread.
class DamageNotices {
  public:
    explicit DamageNotices(Notices& notices) : notices_(notices) {}

    /// The library has a `loadFailure`. If it is missing, the user may begin a new one.
    void tellOfLibrary(TaskLibraryStore& library);
    void tellOfJobs();
    void tellOfUnreadJobs(const std::exception_ptr& error);
    /// Nobody would hear of it again, so no other message may take its place at the start. `keptFile` is what the
    /// damaged one is called now.
    Async<> tellOfSettings(QString keptFile);

  private:
    Notices& notices_;
};
