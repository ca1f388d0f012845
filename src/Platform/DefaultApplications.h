#pragma once

#include <QUrl>

#include <functional>

/// Opens things with the programs that the user has chosen for them. For the interface thread.
namespace DefaultApplications {

/// Hands a file, folder or web address to its program; false when none is installed for it or it can't be started.
bool open(const QUrl& url);

/// Shows a file in the file manager, selected; where the file manager can't select, it opens the folder. Returns at
/// once, as the file manager may have to start first. `failed` is called when there is none.
void reveal(const QString& path, std::function<void()> failed);

}  // namespace DefaultApplications
