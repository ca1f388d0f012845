#include "Core/Files/FileUrl.h"

#include "Core/Files/Paths.h"

#include <QSysInfo>
#include <QUrl>

#include <algorithm>

QString FileUrl::text(const QString& path) {
    return QUrl::fromLocalFile(Paths::clean(path)).toString(QUrl::FullyEncoded);
}

std::optional<QString> FileUrl::path(const QString& text) {
    QUrl url(text);
    if (!url.isValid() || !url.isLocalFile() || url.hasQuery() || url.hasFragment()) return std::nullopt;
    const QString host = url.host();
    const auto names = {QString(), QStringLiteral("localhost"), QSysInfo::machineHostName().toLower()};
    if (std::ranges::find(names, host) == names.end()) return std::nullopt;
    // QUrl would take a host for the first folder of the path.
    url.setHost(QString());
    const QString path = url.toLocalFile();
    if (!path.startsWith(u'/') || path.contains(QChar::Null)) return std::nullopt;
    return Paths::clean(path);
}
