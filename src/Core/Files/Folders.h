#pragma once

#include "Core/Files/FileStatus.h"

#include <QString>

#include <vector>

struct FolderEntry {
    QString path;  ///< from the folder on, such as "assets/audio/a.m4a"
    FileKind kind = FileKind::missing;

    bool operator==(const FolderEntry&) const = default;
};

/// Folders are made for their owner alone. Every function throws FileError.
namespace Files {

/// A folder that must not exist yet, in one that does.
void createFolder(const QString& path);
/// A folder that may exist already, with the missing ones above it. One that exists keeps its permissions; a link
/// or a file in its place is refused as `unsafe`.
void ensureFolder(const QString& path);
/// The same for a folder that only this user may enter: another's is refused, wider permissions are taken back.
void ensurePrivateFolder(const QString& path);

/// What lies directly in a folder, hidden names included, in the order of the names' UTF-8 bytes. Links are listed
/// and not followed.
std::vector<FolderEntry> entries(const QString& folder);
/// The same for every depth; a folder comes before what lies in it.
std::vector<FolderEntry> contents(const QString& folder);

/// Removes a file or a link. Nothing there is no failure.
void remove(const QString& path);
/// Removes a folder with everything in it, never what its links point at. It must lie below `root`, both as written
/// and after following links, or it is refused as `unsafe`. Nothing there is no failure.
void removeFolder(const QString& path, const QString& root);
/// Removes what killed processes were writing directly in a folder (see Paths::unfinished). For folders to which only
/// this process writes, before it does. What can't be removed stays, without a failure.
void removeUnfinished(const QString& folder);
/// The same for a folder that has just been listed.
void removeUnfinished(const QString& folder, const std::vector<FolderEntry>& entries);

}  // namespace Files
