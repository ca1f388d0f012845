#include "Platform/Linux/Accessibility/ShownFiles.h"

#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"

bool ShownFiles::areShown() {
    return window_.program().showsFiles || facts_.role(window_.root()) == ATSPI_ROLE_FILE_CHOOSER;
}

/// Some file managers tell of no icons, but of the view that they lie in. In a list, a file has a cell whose parts are
/// its symbol and its name; what stands beside that, such as its size, was not meant.
AccessibleElement ShownFiles::fileAround(const AccessibleElement& element) {
    const auto outer = areShown() ? facts_.parent(element) : std::nullopt;
    if (!outer) return element;
    const auto isView = [this](const AccessibleElement& one) { return facts_.role(one) == ATSPI_ROLE_DIRECTORY_PANE; };
    const auto isCell = [this](const AccessibleElement& one) { return facts_.role(one) == ATSPI_ROLE_TABLE_CELL; };
    if (isView(*outer)) return *outer;
    if (!isCell(element)) return element;
    if (isCell(*outer)) return *outer;
    const auto view = facts_.hasText(element) ? facts_.parent(*outer) : std::nullopt;
    return view && isView(*view) ? *view : element;
}

/// Where a file manager shows texts beside a file, such as its size, any of them may have been found.
bool ShownFiles::isFile(const AccessibleElement& item) {
    const AtspiRole role = facts_.role(item);
    return Roles::isItem(role) && Roles::isNamedByContent(role) && areShown() && !facts_.hasText(item);
}

std::optional<ForeignText> ShownFiles::nameOf(const AccessibleElement& file) {
    if (auto name = facts_.name(file)) return name;
    // Its symbol and its name may be parts of their own, some of them hidden. Beside them stands when it was changed.
    std::optional<ForeignText> onlyName;
    bool hasSymbol = false;
    constexpr qint64 mostParts = 10;
    for (const AccessibleElement& part : window_.childrenOf(file, mostParts)) {
        auto name = facts_.name(part);
        if (name && onlyName && name != onlyName) return std::nullopt;
        if (name) onlyName = std::move(name);
        hasSymbol = hasSymbol || !facts_.hasText(part);
    }
    return hasSymbol ? onlyName : std::nullopt;
}

std::optional<QString> ShownFiles::folderNamedBy(const QString& path) {
    const QString folder = path.startsWith(u'/') ? Paths::clean(path) : QString();
    return !folder.isEmpty() && Files::isFolder(folder) ? std::optional(folder) : std::nullopt;
}
