#include "Platform/ApplicationFolders.h"

#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"

#include <QStandardPaths>

namespace {

QString dataFolder() {
    const QString home = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString path = Paths::resolved(home + QStringLiteral("/Orvel Rududizir"));
    Files::ensurePrivateFolder(path);
    return path;
}

}  // namespace

ApplicationFolders::ApplicationFolders() : data_(dataFolder()), temporary_(data_ + QStringLiteral("/Temporary")) {}
