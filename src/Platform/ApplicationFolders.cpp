#include "Platform/ApplicationFolders.h"

#include "Core/Files/FileError.h"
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

/// One that lies elsewhere may hold what is not ours, and all that is left in ours is removed.
QString temporaryFolder(const QString& place, const QString& data) {
    return Paths::isInside(place, data) ? place : place + QStringLiteral("/Orvel Rududizir");
}

}  // namespace

ApplicationFolders::ApplicationFolders()
    : data_(dataFolder()), temporary_(temporaryFolder(place(QStringLiteral("Temporary")), data_)) {}

QString ApplicationFolders::place(const QString& name) const {
    const QString path = data_ + u'/' + name;
    try {
        return Paths::resolved(path);
    } catch (const FileError&) {
        return path;
    }
}
