#include "Platform/Linux/Accessibility/FileManagerDescription.h"

#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Platform/Linux/Accessibility/ShownFiles.h"

#include <QThread>

#include <deque>

using namespace Qt::StringLiterals;

namespace {

/// '"Letter.pdf"  |  13.5 KiB  |  PDF document', in the quotes of any language. Without a selection it begins with a
/// number.
std::optional<QString> fileNamedIn(const QString& status, const QString& folder) {
    const QString quoted = status.section(u"  |  "_s, 0, 0);
    if (quoted.size() < 3 || quoted.front().isLetterOrNumber() || quoted.back().isLetterOrNumber()) return std::nullopt;
    const QString path = folder + u'/' + quoted.sliced(1).chopped(1);
    return Files::exists(path) ? std::optional(path) : std::nullopt;
}

}  // namespace

std::optional<QString> FileManagerDescription::pressedFile() {
    const QDeadlineTimer untilTold(100);  // the status bar follows after half of it
    std::vector<AccessibleElement> tools = KnownPrograms::recall(WindowMemory::tools, window().shown);
    auto folder = tools.empty() ? std::nullopt : folderNamedIn(tools.front());
    if (!folder) {
        tools = findTools();
        if (tools.empty()) return std::nullopt;
        folder = folderNamedIn(tools.front());
        KnownPrograms::note(WindowMemory::tools, window().shown, tools);
    }
    const AccessibleElement& statusBar = tools.back();
    // A busy program first answers, and then does such things.
    QThread::msleep(static_cast<unsigned long>(untilTold.remainingTime()));
    facts().name(statusBar);
    QThread::msleep(30);
    facts().forget(statusBar, ElementFacts::Fact::name);
    const auto status = facts().name(statusBar);
    return folder && status ? fileNamedIn(status->asWritten(), *folder) : std::nullopt;
}

/// The field for places and the status bar; nothing when one is missing.
std::vector<AccessibleElement> FileManagerDescription::findTools() {
    std::optional<AccessibleElement> field;
    std::optional<AccessibleElement> statusBar;
    std::deque<AccessibleElement> parts{root()};
    constexpr int mostParts = 100;
    constexpr qint64 mostInside = 30;
    for (int count = 0; count < mostParts && !parts.empty() && !(field && statusBar); ++count) {
        std::vector<AccessibleElement> inside = childrenOf(parts.front(), mostInside);
        parts.pop_front();
        facts().ask(inside, {ElementFacts::Fact::states});
        std::erase_if(inside, [this](const AccessibleElement& part) { return isHidden(part); });
        for (const AccessibleElement& part : inside) {
            const AtspiRole role = facts().role(part);
            if (role == ATSPI_ROLE_STATUS_BAR) statusBar = part;
            if (folderNamedIn(part)) field = part;
            const bool isOther = Roles::isButton(role) || Roles::isMenu(role) || Roles::isScrolled(role);
            if (!isOther && role != ATSPI_ROLE_DIRECTORY_PANE) parts.push_back(part);
        }
    }
    return field && statusBar ? std::vector{*field, *statusBar} : std::vector<AccessibleElement>();
}

/// The folder that the window shows and whose path stands in this field. The user may be typing another one there.
std::optional<QString> FileManagerDescription::folderNamedIn(const AccessibleElement& field) {
    constexpr int longest = 4096;
    const auto path = isEditable(field) ? shownTextOf(field, longest) : std::nullopt;
    const auto folder = ShownFiles::folderNamedBy(path.value_or(QString()));
    const QString title = facts().name(root()).value_or(QString()).asWritten();
    return folder && title.contains(Paths::fileName(*folder)) ? folder : std::nullopt;
}
