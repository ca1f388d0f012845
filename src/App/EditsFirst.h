#pragma once

#include "App/Activity.h"
#include "App/Notices.h"
#include "Core/Async/AsyncScope.h"

/// What the user has changed on the page of a task comes before all that would lead away from it. For the interface
/// thread.
class EditsFirst {
  public:
    EditsFirst(Activity& activity, Notices& notices) : activity_(activity), notices_(notices) {}

    /// False when there is nothing to wait for. Else `afterwards` comes once the changes are saved, or once the user
    /// has decided about them: the message says what waits for that. No question is needed while they are being saved.
    bool holdBack(const QString& message, std::function<void()> afterwards);

  private:
    struct Wish {
        QString message;
        std::function<void()> afterwards;
    };

    bool holdBack(const QString& message, std::function<void()> afterwards, bool isCalledNow);
    Async<> goOnAfterSave();

    Activity& activity_;
    Notices& notices_;
    std::vector<Wish> wishes_;  ///< since the save began; each may build on the one before
    AsyncScope waiting_;
};
