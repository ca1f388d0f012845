#include "App/AppModel.h"
#include "Core/Async/Background.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/ApplicationFolders.h"
#include "Platform/DataFolderLock.h"
#include "Platform/PreferredLanguages.h"
#include "Platform/Settings.h"
#include "Platform/SystemWords.h"
#include "UI/Windows.h"

#include <QGuiApplication>

namespace {

/// Builds the services in their order and shows the windows until the user quits.
int run() {
    const ApplicationFolders folders;
    const Settings settings(folders.settingsFile());
    AppText::readFrom({
        .preferredLanguages = preferredLanguages,
        .storedPersona =
            [&] { return settings.value<QString>(QStringLiteral("brivanta.selectedPersona.v1")).value_or(QString()); },
        .systemWords = SystemWords::replacedIn,
    });
    const DataFolderLock lock(folders.data());
    AppModel model(AppText::currentPersona());
    Windows windows(model);
    windows.openTaskLibrary();
    return QGuiApplication::exec();
}

}  // namespace

int main(int argc, char** argv) {
    // By this the desktop knows whose windows they are.
    QCoreApplication::setApplicationName(QStringLiteral("app.brivanta.mac"));
    QGuiApplication::setDesktopFileName(QCoreApplication::applicationName());
    const QGuiApplication application(argc, argv);

    int exitCode = 1;
    try {
        exitCode = run();
    } catch (const Error& error) {
        qCritical("%s", error.what());
    }
    return endBackgroundWork(exitCode);
}
