#pragma once

#include "Platform/AccessibilityError.h"
#include "Platform/AccessibleElements.h"
#include "Platform/DesktopWindow.h"

#include <QDeadlineTimer>

#include <chrono>
#include <memory>

class AccessibleChoices;
class AccessiblePlaces;
class AccessiblePopUp;
class AccessibleWidgets;

/// Finds what another program's window contains, as the program tells screen readers.
///
/// The questions, also those to `elements`, block until the program answers: ask them on a background thread. Once the
/// time for all questions is over, each of them throws an AccessibilityError.
class AccessibleWindow {
  public:
    /// Waits `answerLimit` for each answer. Throws an AccessibilityError when the program does not describe the window.
    AccessibleWindow(const DesktopWindow& window, std::chrono::milliseconds answerLimit, QDeadlineTimer deadline);
    ~AccessibleWindow();

    /// Tells what is known about each element.
    const AccessibleElements& elements() const { return elements_; }
    const AccessibleElement& root() const { return root_; }
    /// The innermost element at this place of the desktop; of a button, all of it and not its text. Throws an
    /// AccessibilityError when the program is silent.
    ///
    /// Parts of some windows count their places from elsewhere: what `elements` tells of places holds for the part in
    /// which an element was last looked for.
    std::optional<AccessibleElement> elementAt(QPoint place);
    /// Its label, or the choice that it is. Nothing where an element is named by what it shows, or by what was typed.
    std::optional<ForeignText> title(const AccessibleElement& element, AccessibleKind kind) const;
    /// The path of what was just pressed in a file manager that tells nothing of its icons. Nothing when it was none,
    /// or one of several that are selected.
    std::optional<QString> pressedFile() const;
    /// What lies there, if it is selected, as a press does with files. Only in file managers that GTK 4 draws.
    std::optional<AccessibleElement> pressedItem(QPoint place);
    /// What the window says that it shows, such as the page of a browser.
    std::optional<AccessibleElement> document() const;
    /// The web page or document that lies in the middle: programs may have more buttons around it than anybody looks
    /// through.
    std::optional<AccessibleElement> documentInTheMiddle() const;
    /// The cell that has the keyboard, near the one with this name; for spreadsheets whose program can't tell by
    /// itself.
    std::optional<AccessibleElement> cellWithKeyboard(const QString& near) const;
    /// The same for this window when it is an open list.
    std::optional<AccessibleElement> itemWithKeyboard() const;
    /// Where the user types: the field that has the keyboard, or else the one that lies lowest.
    std::optional<QRect> inputField() const;
    /// False for what a foreign program shows inside the window.
    bool isOwn(const AccessibleElement& element) const;

  private:
    AccessibleElement findWindow(const DesktopWindow& window) const;
    bool isPopUpItself(const AccessibleElement& window, const QRect& popUp) const;
    bool isFileManager() const;
    bool showsFiles() const;
    bool isFile(const AccessibleElement& item) const;
    std::optional<ForeignText> nameOfFile(const AccessibleElement& item) const;
    AccessibleElement fileOrView(const AccessibleElement& element) const;
    void findWidgets(const DesktopWindow& window);
    AccessibleElement contentsAt(QPoint place);
    std::optional<AccessibleElement> bubbleAt(QPoint place) const;
    AccessibleElement buttonAround(const AccessibleElement& text, QPoint place) const;
    std::optional<AccessibleElement> fieldAround(AccessibleElement element) const;

    const qint32 process_;
    const std::unique_ptr<const AccessibilityBus> bus_;
    AccessibleElements elements_;
    const std::unique_ptr<const AccessiblePlaces> places_;
    const AccessibleElement root_;
    QPoint origin_;                                 ///< from where the places of most elements count
    std::unique_ptr<const AccessiblePopUp> popUp_;  ///< when the window is described as a part of another
    std::optional<QString> unlistedItem_;           ///< the name of what was found in a menu that no window lists
    std::unique_ptr<const AccessibleChoices> choices_;
    std::unique_ptr<const AccessibleWidgets> widgets_;  ///< when the toolkit needs to be asked in another way
};
