#pragma once

#include "Network/LLMHTTPTransport.h"
#include "Update/Appcast.h"
#include "Update/UpdateConfiguration.h"

/// Looks for a newer version of the application, and fetches it. Only what the maker has signed counts. For the
/// interface thread.
class AppcastUpdateChecking {
  public:
    AppcastUpdateChecking(Clock& clock, LLMHTTPTransport& network, const UpdateConfiguration& configuration)
        : clock_(clock), network_(network), configuration_(configuration) {}

    /// The newest version, unless it is the installed one or older. Throws an Error whose message says what is wrong.
    Async<std::optional<AppcastItem>> findUpdate();

    /// Puts the item's package into the folder and gives its path. What is not signed is gone again. Throws Error.
    Async<QString> download(AppcastItem item, QString folder, std::function<void(double)> progress);

    /// What the status of the feed's answer means; empty when it is an answer with a feed.
    static QString feedMessage(int status);

  private:
    Clock& clock_;
    LLMHTTPTransport& network_;
    const UpdateConfiguration& configuration_;
};
