#include "Capture/TrackedFiles.h"

#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Time/Clock.h"

#include <QDeadlineTimer>
#include <QThread>

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostFiles = 1000;

/// File systems take the time of the last tick.
constexpr auto tick = 20ms;

bool wasChangedSince(Date date, const QString& folder) {
    const auto changed = Files::modificationDate(folder);
    return changed && *changed >= date - tick;
}

/// Folders that people see, the nearest first.
std::vector<QString> foldersBelow(const std::set<QString>& roots, QDeadlineTimer end) {
    std::vector<QString> folders(roots.begin(), roots.end());
    constexpr std::size_t most = 20'000;
    for (std::size_t next = 0; next < folders.size() && folders.size() < most && !end.hasExpired(); ++next) {
        const QString folder = folders[next];
        try {
            for (const FolderEntry& entry : Files::entries(folder)) {
                const bool isSeen = entry.kind == FileKind::folder && !entry.path.startsWith(u'.');
                const QString path = folder + u'/' + entry.path;
                if (isSeen && !roots.contains(path)) folders.push_back(path);
            }
        } catch (const FileError&) {
            continue;  // nobody pastes where nobody may look
        }
    }
    return folders;
}

/// The only one for which this becomes true within a second.
template <typename Condition>
std::optional<QString> onlyOne(const std::vector<QString>& folders, Date since, Condition isIt) {
    const SystemClock clock;
    while (true) {
        std::vector<QString> found;
        std::ranges::copy_if(folders, std::back_inserter(found), isIt);
        if (!found.empty()) return found.size() == 1 ? std::optional(found.front()) : std::nullopt;
        if (clock.now() > since + 1s) return std::nullopt;
        QThread::msleep(50);
    }
}

}  // namespace

TrackedFiles::TrackedFiles(const std::vector<QString>& paths) {
    for (const QString& path : paths) {
        if (files_.size() == mostFiles) break;
        files_.push_back({path, Files::creationDate(path)});
    }
}

bool TrackedFiles::haveBecome(const std::vector<QString>& paths, Date copiedAt) const {
    if (paths.empty()) return false;
    std::vector<File> gone;
    std::set<QString> left;
    for (const File& file : files_) {
        if (Files::exists(file.path)) {
            left.insert(file.path);
        } else {
            gone.push_back(file);
        }
    }
    // Whoever copies them at their new place has to go there first.
    const bool wasJustNow = std::ranges::any_of(
        gone, [&](const File& file) { return wasChangedSince(copiedAt - 1s, Paths::parent(file.path)); });
    return wasJustNow && std::ranges::all_of(paths, [&](const QString& path) {
               const auto createdAt = Files::creationDate(path);
               return left.contains(path) || std::ranges::any_of(gone, [&](const File& file) {
                          const bool isCopy = Paths::fileName(file.path) == Paths::fileName(path);  // on another disk
                          return isCopy || (createdAt && createdAt == file.createdAt);
                      });
           });
}

bool TrackedFiles::isIn(const QString& folder, const File& file, Date since) {
    const QString path = folder + u'/' + Paths::fileName(file.path);
    if (path == file.path || !wasChangedSince(since, folder)) return false;
    const auto createdAt = Files::creationDate(path);
    return createdAt && (*createdAt >= since - tick || (createdAt == file.createdAt && !Files::exists(file.path)));
}

std::optional<QString> TrackedFiles::newFolder(Date since, const QString& root) const {
    if (isEmpty()) return std::nullopt;
    const File& file = files_.front();
    std::set<QString> roots{root};
    const QString beside = Paths::parent(Paths::parent(file.path));
    if (!Paths::isInside(beside, root) && !Paths::isInside(root, beside)) roots.insert(beside);
    return onlyOne(foldersBelow(roots, QDeadlineTimer(1s)), since,
                   [&](const QString& folder) { return isIn(folder, file, since); });
}

std::optional<QString> folderOfNewcomer(const QString& name, Date since, const QString& root) {
    return onlyOne(foldersBelow({root}, QDeadlineTimer(1s)), since, [&](const QString& folder) {
        if (!wasChangedSince(since, folder)) return false;
        const auto changed = Files::statusChangeDate(folder + u'/' + name);
        return changed && *changed >= since - tick;
    });
}
