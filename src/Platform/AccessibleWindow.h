#pragma once

#include "Platform/AccessibilityError.h"
#include "Platform/DesktopWindow.h"

#include <QDeadlineTimer>
#include <QString>
#include <QStringList>

#include <chrono>
#include <memory>
#include <vector>

/// One part of another program's window: a button, a menu, a page.
struct AccessibleElement {
    QString program;  ///< the name of its program on the accessibility bus
    QString path;     ///< its own name there

    bool operator==(const AccessibleElement&) const = default;
};

/// What matters about it before more is asked.
enum class AccessibleKind {
    control,  ///< or anything else that is not one of these
    content,  ///< a text, a cell, a list item: mostly named by what it shows
    password,
    webPage,
    document,  ///< a file that an office program shows
};

class AccessibilityBus;

/// What another program's window contains, as the program tells screen readers.
///
/// Nothing here reads the content of texts and fields. The questions block until the program answers: ask them on a
/// background thread. What a program does not tell, or not in time, is absent; but once the time for all questions is
/// over, each of them throws an AccessibilityError.
class AccessibleWindow {
  public:
    /// Waits `answerLimit` for each answer. Throws an AccessibilityError when the program does not describe the window.
    AccessibleWindow(const DesktopWindow& window, std::chrono::milliseconds answerLimit, QDeadlineTimer deadline);
    ~AccessibleWindow();

    const AccessibleElement& root() const { return root_; }
    /// The innermost element at this place of the desktop; of a button, all of it and not its text. Throws an
    /// AccessibilityError when the program is silent.
    std::optional<AccessibleElement> elementAt(QPoint place) const;
    /// The first children, at most `limit`.
    std::vector<AccessibleElement> children(const AccessibleElement& element, qint64 limit) const;
    /// What the window says that it shows, such as the page of a browser.
    std::optional<AccessibleElement> document() const;
    /// The web page or document that lies in the middle: programs may have more buttons around it than anybody looks
    /// through.
    std::optional<AccessibleElement> documentInTheMiddle() const;
    /// Where the user types: the field that has the keyboard, or else the one that lies lowest.
    std::optional<QRect> inputField() const;
    /// False for what a foreign program shows inside the window.
    bool isOwn(const AccessibleElement& element) const;

    std::optional<AccessibleKind> kind(const AccessibleElement& element) const;
    /// Such as "push button": the same word in every program.
    std::optional<QString> role(const AccessibleElement& element) const;
    /// Its label, such as "Send", or the "C4" of a cell. Nothing where an element is named by what it shows.
    std::optional<QString> title(const AccessibleElement& element, AccessibleKind kind) const;
    std::optional<QString> description(const AccessibleElement& element) const;
    std::optional<QString> identifier(const AccessibleElement& element) const;
    std::optional<QRect> frame(const AccessibleElement& element) const;  ///< on the desktop
    /// What can be done with it, such as "click": the first ones, at most `limit`.
    QStringList actions(const AccessibleElement& element, qint64 limit) const;
    bool isHidden(const AccessibleElement& element) const;
    /// Where a web page comes from, or a document lies. Only for elements that are one.
    std::optional<QString> address(const AccessibleElement& page, AccessibleKind kind) const;

  private:
    AccessibleElement findWindow(const DesktopWindow& window) const;
    /// Some toolkits don't know where their windows are, and count from the corner of the window.
    QPoint findOrigin(const DesktopWindow& window) const;
    std::optional<QRect> findDropDownMenu(const DesktopWindow& window) const;
    std::optional<AccessibleElement> itemAt(QPoint place, const QRect& dropDownMenu) const;
    AccessibleElement buttonAround(const AccessibleElement& text) const;
    AccessibleElement innermostAt(QPoint place) const;
    std::optional<AccessibleElement> childAt(const AccessibleElement& element, QPoint place) const;
    std::optional<AccessibleElement> fieldAround(AccessibleElement element) const;
    bool isLabel(const QString& name, const AccessibleElement& named) const;
    std::optional<QRect> reportedFrame(const AccessibleElement& element) const;
    std::optional<QString> text(const AccessibleElement& element, const QString& property) const;
    std::optional<uint> roleNumber(const AccessibleElement& element) const;
    quint64 states(const AccessibleElement& element) const;

    const qint32 process_;
    const std::unique_ptr<const AccessibilityBus> bus_;
    const AccessibleElement root_;
    const QPoint origin_;
    const std::optional<QRect> dropDownMenu_;  ///< where it lies, when the window is one that only its title tells of
};
