#pragma once

#include "Core/Time/Date.h"

#include <QString>

#include <functional>
#include <optional>
#include <vector>

/// The files and folders that somebody has copied or cut, as they were then: knows them again where they are moved or
/// pasted. All functions but the first block.
class TrackedFiles {
  public:
    TrackedFiles() = default;
    explicit TrackedFiles(const std::vector<QString>& paths);

    bool isEmpty() const { return files_.empty(); }
    /// Whether these paths, which came onto the clipboard at that time, are the same files, some of them just moved,
    /// renamed or deleted. Their program has put them there then, and nobody has copied them.
    bool haveBecome(const std::vector<QString>& paths, Date copiedAt) const;
    /// The folder below `root`, or beside them, into which they were pasted since. Waits a moment for that. Nothing
    /// when there are several, or when they got other names there.
    std::optional<QString> newFolder(Date since, const QString& root) const;

  private:
    struct File {
        QString path;
        std::optional<Date> createdAt;  ///< moving changes neither that nor anything else that it could be known by
    };
    static bool isIn(const QString& folder, const File& file, Date since);

    std::vector<File> files_;
};

/// Finds the folder into which this program has pasted files since then. Blocks.
using PastedFolder = std::function<std::optional<QString>(const QString& program, Date since)>;

/// The folder below `root` into which a file or folder of this name has come since, by dragging, say. Waits a moment
/// for that; blocks. Nothing when there are several.
std::optional<QString> folderOfNewcomer(const QString& name, Date since, const QString& root);
/// Finds it for something that was dropped in this program.
using DropFolder = std::function<std::optional<QString>(const QString& program, const QString& name, Date since)>;
