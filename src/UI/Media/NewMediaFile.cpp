#include "UI/Media/NewMediaFile.h"

#include "Core/Files/Folders.h"
#include "Core/Time/Clock.h"
#include "Core/Uuid.h"

QString newMediaFile(const QString& root, const QString& folder, const QString& kind, const QString& extension) {
    const QString path = root + u'/' + folder;
    Files::ensureFolder(path);
    const QString time = isoText(SystemClock().now()).replace(u':', u'-');
    return path +
           QStringLiteral("/orvel-%1-%2-%3.%4").arg(kind, time, uuidText(QUuid::createUuid()).first(8), extension);
}

bool isNewMediaFile(const QString& fileName) { return fileName.startsWith(QStringLiteral("orvel-")); }
