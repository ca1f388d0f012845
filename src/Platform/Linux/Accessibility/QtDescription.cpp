#include "Platform/Linux/Accessibility/QtDescription.h"

#include "Core/Files/FileStatus.h"
#include "Platform/Linux/Accessibility/KdeFileDialog.h"
#include "Platform/Linux/Accessibility/OpenedList.h"
#include "Platform/Linux/Accessibility/ShownFiles.h"
#include "Platform/Linux/Accessibility/UnlistedMenus.h"

QtDescription::QtDescription(const FoundWindow& window, const KnownProgram& program, ElementFacts facts)
    : WindowDescription(window, program, std::move(facts)) {
    this->facts().setListener(&UnlistedMenus::noteNamed);
    UnlistedMenus::noteNamed(root());
}

AccessibleElement QtDescription::find(QPoint place) {
    UnlistedMenus(facts(), root().program).keepNames(root());
    return innermostAt(place, root());
}

/// Some file managers look for the place itself, and not for where it lies in their view.
std::optional<AccessibleElement> QtDescription::partAt(QPoint place, const AccessibleElement& element) {
    const auto part = WindowDescription::partAt(place, element);
    if (part && frameOf(*part).value_or(QRect()).contains(place)) return part;
    const auto view = part ? facts().parent(*part) : element;
    if (!view || !Roles::isTable(facts().role(*view))) return part;
    const auto cell = cellAt(place, *view);
    return cell || !part ? cell : view;
}

std::optional<AccessibleElement> QtDescription::cellAt(QPoint place, const AccessibleElement& table) {
    const auto frame = frameOf(table);
    if (!frame) return std::nullopt;
    const auto isThere = [&](const AccessibleElement& cell) { return frameOf(cell).value_or(QRect()).contains(place); };
    auto cell = facts().elementAt(place - frame->topLeft(), table);
    if (cell && program().isFileManager && !isThere(*cell)) {
        childrenOf(table, 0);  // some file managers mix up their files until they have listed all of them
        cell = facts().elementAt(place - frame->topLeft(), table);
    }
    if (cell) facts().noteParent(*cell, table);  // some office programs give a cell another path in each answer
    return cell && isThere(*cell) ? cell : std::nullopt;
}

/// Some texts have a part above them that says nothing of itself.
std::optional<AccessibleElement> QtDescription::meantAt(QPoint place, const AccessibleElement& found) {
    const auto around = facts().role(found) == ATSPI_ROLE_FILLER ? facts().parent(found) : std::nullopt;
    const bool isOverText = around && facts().role(*around) == ATSPI_ROLE_TEXT;
    return WindowDescription::meantAt(place, isOverText ? *around : found);
}

std::optional<AccessibleElement> QtDescription::itemAt(QPoint place) {
    if (auto item = OpenedList(*this).itemBelowMenuBar(place)) return item;
    UnlistedMenus menus(facts(), root().program);
    unlistedItem_ = menus.itemAt(place, window().shown);
    if (!unlistedItem_) return WindowDescription::itemAt(place);
    return unlistedItem_->isEmpty() ? std::nullopt : std::optional(menus.unlistedItem());
}

std::optional<QString> QtDescription::roleOf(const AccessibleElement& element) {
    const auto parent =
        facts().role(element) == ATSPI_ROLE_MENU_ITEM && !unlistedItem_ ? facts().parent(element) : std::nullopt;
    const bool isOnBar = parent && facts().role(*parent) == ATSPI_ROLE_MENU_BAR;
    return isOnBar ? Roles::wordFor(ATSPI_ROLE_MENU) : WindowDescription::roleOf(element);
}

std::optional<ForeignText> QtDescription::nameOf(const AccessibleElement& element) {
    if (unlistedItem_) return ForeignText(*unlistedItem_);
    const bool isFile = KdeFileDialog(*this).names(element) || isFileOfTitledFolder(element);
    return isFile ? facts().name(element) : WindowDescription::nameOf(element);
}

/// Some picture viewers show the files of a folder, and have its path in their title.
bool QtDescription::isFileOfTitledFolder(const AccessibleElement& item) {
    if (facts().role(item) != ATSPI_ROLE_LIST_ITEM) return false;
    const auto folder = ShownFiles::folderNamedBy(facts().name(root()).value_or(QString()).asWritten());
    const auto name = folder ? facts().name(item) : std::nullopt;
    return name && Files::exists(*folder + u'/' + name->asWritten());
}
