#pragma once

#include "Core/Text/ForeignText.h"
#include "Platform/AccessibilityError.h"
#include "Platform/AccessibleElement.h"
#include "Platform/DesktopWindow.h"
#include "Platform/OpenTab.h"

#include <QDeadlineTimer>
#include <QRect>
#include <QStringList>

#include <chrono>
#include <memory>
#include <optional>
#include <vector>

/// Another program's window, as the program describes it to screen readers: what lies where, and what it is called.
///
/// An object serves for one look, since nothing is asked twice. The questions block until the program answers: ask them
/// on a background thread. They throw an AccessibilityError when it is silent or the time is over; what it does not
/// tell is absent. Nothing returns the content of texts and fields.
class AccessibleWindow {
  public:
    /// Waits `answerLimit` for each answer, and for none after the deadline. Throws an AccessibilityError when the
    /// program does not describe the window.
    static std::unique_ptr<AccessibleWindow> open(const DesktopWindow& window, std::chrono::milliseconds answerLimit,
                                                  QDeadlineTimer deadline);

    AccessibleWindow() = default;
    AccessibleWindow(const AccessibleWindow&) = delete;
    AccessibleWindow& operator=(const AccessibleWindow&) = delete;
    virtual ~AccessibleWindow() = default;

    virtual AccessibleElement root() const = 0;
    /// The innermost element at this place of the desktop; of a button, all of it and not its text.
    virtual std::optional<AccessibleElement> elementAt(QPoint place) = 0;
    /// Whether a click where that was looked for only closes a menu which lies over the contents of the window.
    virtual bool isBesideMenu() const = 0;
    /// What was just pressed there, if it is selected now. Only in file managers that may tell of it too late.
    virtual std::optional<AccessibleElement> pressedItem(QPoint place) = 0;
    /// The path of what was just pressed in a file manager that tells nothing of its icons. Nothing when it was none,
    /// or one of several that are selected.
    virtual std::optional<QString> pressedFile() = 0;
    /// What has the keyboard, in programs that can't tell when it goes elsewhere: the cell of a spreadsheet that was
    /// clicked, or else one near the cell with this name; in an open list, its item.
    virtual std::optional<AccessibleElement> keyboardAt(std::optional<QPoint> clicked, const QString& near) = 0;
    /// The field or button of a dialog that has the keyboard, in programs to which nobody must listen.
    virtual std::optional<AccessibleElement> fieldWithKeyboard() = 0;
    /// The menu or list that the last click, at `clicked`, has opened, if this is it or holds it. Only in programs that
    /// tell when something has come.
    virtual std::optional<AccessibleElement> listIn(const AccessibleElement& part, QPoint clicked) = 0;
    /// The tab at this place, where this element was found.
    virtual std::optional<OpenTab> tabAt(QPoint place, const AccessibleElement& found) = 0;
    virtual bool isClosed(const OpenTab& tab) = 0;
    /// What people take for the field, when its program tells of a part of it.
    virtual AccessibleElement wholeField(const AccessibleElement& part) = 0;
    /// Where the user types: the field that has the keyboard, or else the one that lies lowest.
    virtual std::optional<QRect> inputField() = 0;
    /// What the window says that it shows, such as the page of a browser.
    virtual std::optional<AccessibleElement> document() = 0;
    /// The web page or document that lies in the middle: programs may have more buttons around it than anybody looks
    /// through.
    virtual std::optional<AccessibleElement> documentInTheMiddle() = 0;

    virtual std::optional<AccessibleKind> kindOf(const AccessibleElement& element) = 0;
    /// Such as "push button": the same word in every program.
    virtual std::optional<QString> roleOf(const AccessibleElement& element) = 0;
    /// Its label, the choice that it is, or the "C4" of a cell. Nothing where an element is named by what it shows, or
    /// by what was typed.
    virtual std::optional<ForeignText> nameOf(const AccessibleElement& element) = 0;
    virtual std::optional<ForeignText> descriptionOf(const AccessibleElement& element) = 0;
    virtual std::optional<ForeignText> identifierOf(const AccessibleElement& element) = 0;
    /// On the desktop. Parts of some windows count their places from elsewhere: this holds for the part in which an
    /// element was last looked for.
    virtual std::optional<QRect> frameOf(const AccessibleElement& element) = 0;
    /// What can be done with it, such as "click": the first ones, at most `limit`.
    virtual QStringList actionsOf(const AccessibleElement& element, qint64 limit) = 0;
    /// Where a web page comes from, or a document lies.
    virtual std::optional<QString> addressOf(const AccessibleElement& page) = 0;
    virtual bool isEditable(const AccessibleElement& element) = 0;
    /// Whether it is there to be filled in or chosen, by what it is.
    virtual bool isFilledOrChosen(const AccessibleElement& element) = 0;
    virtual bool isHidden(const AccessibleElement& element) = 0;
    /// Whether it is a button or an item of a menu that is greyed out: a click there does nothing.
    virtual bool isGreyedOut(const AccessibleElement& element) = 0;
    /// False for what a foreign program shows inside the window.
    virtual bool isOwn(const AccessibleElement& element) = 0;
    virtual bool isInListOf(const AccessibleElement& box, const AccessibleElement& item) = 0;
    /// The first ones, at most `limit`.
    virtual std::vector<AccessibleElement> childrenOf(const AccessibleElement& element, qint64 limit) = 0;
};
