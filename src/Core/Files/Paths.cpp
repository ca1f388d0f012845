#include "Core/Files/Paths.h"

#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Posix.h"
#include "Core/Text/Characters.h"
#include "Core/Uuid.h"

#include <QStringList>

#include <algorithm>
#include <filesystem>

namespace {

const QString unfinishedEnding = QStringLiteral(".partial");

}  // namespace

QString Paths::clean(const QString& path) {
    // QDir::cleanPath keeps the ".." of "/..".
    QString cleaned = QString::fromStdString(std::filesystem::path(path.toStdString()).lexically_normal().string());
    if (cleaned.size() > 1 && cleaned.endsWith(u'/')) cleaned.chop(1);
    return cleaned;
}

QString Paths::parent(const QString& path) {
    const QString whole = clean(path);
    const qsizetype slash = whole.lastIndexOf(u'/');
    if (slash < 0) return QStringLiteral(".");
    return slash == 0 ? QStringLiteral("/") : whole.left(slash);
}

QString Paths::fileName(const QString& path) {
    const QString whole = clean(path);
    return whole.mid(whole.lastIndexOf(u'/') + 1);
}

QString Paths::extension(const QString& path) {
    const QString name = fileName(path);
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot > 0 ? name.mid(dot + 1) : QString();
}

QString Paths::resolved(const QString& path) {
    const QByteArray written = Posix::native(path);
    if (!written.startsWith('/')) throw FileError(FileError::Task::read, path, FileError::Kind::missing);
    std::error_code error;
    const auto followed = std::filesystem::weakly_canonical(written.toStdString(), error);
    if (error) throw FileError(FileError::Task::read, path, error.value());

    const QString result = clean(QString::fromStdString(followed.string()));
    // A link to something missing counts as missing there and is left as it is.
    QString existing = result;
    while (!Files::exists(existing)) existing = parent(existing);
    if (Files::kind(existing) == FileKind::link) {
        throw FileError(FileError::Task::read, path, FileError::Kind::unsafe);
    }
    return result;
}

bool Paths::isResolved(const QString& path) {
    try {
        return resolved(path) == path;
    } catch (const FileError&) {
        return false;
    }
}

bool Paths::isInside(const QString& path, const QString& folder) {
    const QString inner = clean(path);
    const QString outer = clean(folder);
    return inner == outer || inner.startsWith(outer.endsWith(u'/') ? outer : outer + u'/');
}

bool Paths::isInsideResolved(const QString& path, const QString& folder) {
    return isInside(resolved(path), resolved(folder));
}

bool Paths::isStrictlyInside(const QString& path, const QString& folder) {
    const QString inner = resolved(path);
    const QString outer = resolved(folder);
    return isInside(path, folder) && isInside(inner, outer) && inner != outer;
}

bool Paths::isDirectlyInside(const QString& path, const QString& folder) {
    return isStrictlyInside(path, folder) && parent(path) == clean(folder) &&
           parent(resolved(path)) == resolved(folder);
}

bool Paths::isEntryPath(const QString& path) {
    const auto isRefused = [](QChar unit) { return unit == u'\\' || unit < u' ' || unit == u'\x7F'; };
    const auto leadsElsewhere = [](const QString& piece) {
        return piece.isEmpty() || piece == QStringLiteral(".") || piece == QStringLiteral("..");
    };
    return std::ranges::none_of(path, isRefused) && std::ranges::none_of(path.split(u'/'), leadsElsewhere);
}

std::optional<QString> Paths::contained(const QString& entryPath, const QString& folder) {
    if (!isEntryPath(entryPath)) return std::nullopt;
    return clean(folder + u'/' + entryPath);
}

QString Paths::unfinished(const QString& path) {
    // Not made from the name, which may already be as long as a name can be.
    return parent(path) + QStringLiteral("/.") + uuidText(QUuid::createUuid()) + unfinishedEnding;
}

bool Paths::isUnfinishedName(const QString& name) {
    if (!name.startsWith(u'.')) return false;  // at once, as there may be thousands
    const QString id = name.mid(1, 36);
    return isCanonicalUuidText(id) && name == u'.' + id + unfinishedEnding;
}

QString Paths::safeFileName(QString name) {
    for (QChar& unit : name) {
        if (unit < u' ' || unit == u'\x7F' || QStringView(uR"(/\*?[]:"<>|)").contains(unit)) unit = u'-';
    }
    return name;
}

QString Paths::shortenedFileName(const QString& name, qsizetype bytes) {
    if (name.toUtf8().size() <= bytes) return name;
    QString ending = extension(name);
    if (!ending.isEmpty()) ending.prepend(u'.');
    if (ending.toUtf8().size() >= bytes) ending.clear();
    const QString stem = name.chopped(ending.size());
    qsizetype left = bytes - ending.toUtf8().size();
    qsizetype kept = 0;
    for (const QStringView character : Text::characters(stem)) {
        left -= character.toUtf8().size();
        if (left < 0) break;
        kept += character.size();
    }
    return stem.left(kept) + ending;
}
