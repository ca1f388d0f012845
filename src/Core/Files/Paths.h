#pragma once

#include <QString>

#include <optional>

/// Questions about paths, which are absolute and local. Only `resolved` and what is named after it look at the disk.
namespace Paths {

/// Without "." and ".." pieces, doubled slashes and a slash at the end; links are taken as folders.
QString clean(const QString& path);
/// "." for a bare name.
QString parent(const QString& path);
QString fileName(const QString& path);
/// What follows the last dot of the name. The name of a hidden file is no extension: ".profile" has none.
QString extension(const QString& path);

/// The clean path with every link followed; the end of the path may be missing. Throws FileError where the links
/// lead nowhere or can't be followed, so that there is never an answer that only looks like a path.
QString resolved(const QString& path);
/// True when `path` is what `resolved` answers: clean, and without a link on the way or at its end.
bool isResolved(const QString& path);

/// True for the folder itself and for every path below it, as the two are written.
bool isInside(const QString& path, const QString& folder);
/// The same after following every link. Throws FileError as `resolved` does.
bool isInsideResolved(const QString& path, const QString& folder);
/// True for a path below the folder, both as written and after following every link. Throws FileError.
bool isStrictlyInside(const QString& path, const QString& folder);
/// True for what lies in the folder itself and not deeper, judged in both ways. Throws FileError.
bool isDirectlyInside(const QString& path, const QString& folder);

/// True for a path such as "assets/audio/a.m4a" that names one place below any folder: no slash at either end, no
/// backslash or control character, no piece that is empty, "." or "..".
bool isEntryPath(const QString& path);
/// The place that an entry path names below `folder`; nothing when it is no entry path.
std::optional<QString> contained(const QString& entryPath, const QString& folder);

/// A new hidden name beside `path`, for what will get that name once it is finished.
QString unfinished(const QString& path);
/// True for a file name that the function above has made.
bool isUnfinishedName(const QString& name);
/// The name with "-" for each slash, control character, part of a command line's pattern, and what exFAT refuses.
QString safeFileName(QString name);
/// The name cut to what file systems take, between characters as people see them and before its extension.
QString shortenedFileName(const QString& name, qsizetype bytes = 255);

}  // namespace Paths
