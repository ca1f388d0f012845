#pragma once

#include "Core/Models/Session/SessionEvent.h"

/// Something that the user did, as the payload of an event tells it.
struct SemanticAction {
    /// The type of the events that are there to tell an action. Others, such as a click, tell one beside what they are
    /// there for; Bundle/Build/ContextContract/SemanticActions finds it in them.
    static inline const QString eventType = QStringLiteral("semantic.action");

    /// The kind of a click, and of what a key does in its place, such as the space bar on a button.
    static inline const QString activate = QStringLiteral("activate");
    /// The kind of the keys that move through a program, and that of Escape.
    static inline const QString navigation = QStringLiteral("navigation"),
                                dismiss = QStringLiteral("dismiss-or-cancel");
    /// The kind of what is noticed when a document has got a new name; `elementName` is that name.
    static inline const QString savedAs = QStringLiteral("saved-as");
    /// The kind of what is noticed when a dialog has brought up a document; `elementName` is the document's.
    static inline const QString opened = QStringLiteral("opened");
    /// The kind of writing and deleting by keyboard. Which keys that were, only the action's pictures may tell.
    static inline const QString keyboardInput = QStringLiteral("keyboard-input");
    /// The kind of what the pointer was dragged over, from the element to `dropRole` and `dropName`.
    static inline const QString drag = QStringLiteral("drag");
    /// The kind of dragging the pointer over a text, which marks it.
    static inline const QString selectText = QStringLiteral("select-text");
    /// The kind of dragging the pointer over the cells of a sheet, which marks them, from the element to `dropName`.
    static inline const QString selectCells = QStringLiteral("select-cells");
    /// The kind of dragging a frame around files, which marks them. Which ones, only pictures tell.
    static inline const QString selectFiles = QStringLiteral("select-files");
    /// The kind of a click that has closed a tab, or made its program ask first.
    static inline const QString closeTab = QStringLiteral("close-tab");
    /// The kind of moving a window, or of making it larger or smaller. It only tells that its press was no click.
    static inline const QString moveWindow = QStringLiteral("move-window");
    /// The kind of Return alone. What was typed before it is nowhere but in its pictures.
    static inline const QString pressReturn = QStringLiteral("press-return");
    static inline const QString pressDelete = QStringLiteral("press-delete");
    /// The kind of all other shortcuts; `elementName` tells which keys those were, such as "Ctrl+P".
    static inline const QString pressShortcut = QStringLiteral("press-shortcut");

    /// The kinds of what takes something onto the clipboard: keys, and what is noticed there then.
    static inline const QString copy = QStringLiteral("copy"), cut = QStringLiteral("cut");

    /// The attributes that name the event which the action tells in its place: the press with which it began, so that
    /// nothing that was done by keyboard has it, and the change of the clipboard.
    static inline const QString inputEvent = QStringLiteral("inputEventRef"),
                                clipboardEvent = QStringLiteral("clipboardEventRef");
    /// The attributes that tell what it was done to, in the words of its program: "push button", "Save draft".
    static inline const QString elementRole = QStringLiteral("elementRole"),
                                elementName = QStringLiteral("elementName");
    /// The attribute that tells the number of a marker, which the user sees.
    static inline const QString markerNumber = QStringLiteral("markerNumber");
    /// The attributes that tell where a marker points, if that is another window than the one in use.
    static inline const QString elementWindow = QStringLiteral("elementWindow"),
                                elementApplication = QStringLiteral("elementApplication");
    /// The attributes that tell onto what something was dragged, and into which window, if that is another one.
    static inline const QString dropRole = QStringLiteral("dropRole"), dropName = QStringLiteral("dropName"),
                                dropWindow = QStringLiteral("dropWindow");
    /// The attributes that tell on what the menu was opened from which something was chosen.
    static inline const QString menuOwnerRole = QStringLiteral("menuOwnerRole"),
                                menuOwnerName = QStringLiteral("menuOwnerName");
    /// The attribute that is true when something without a name was clicked that does something then.
    static inline const QString isControl = QStringLiteral("elementIsControl");

    /// The attribute that is true when a click on a part without a name has changed what its window shows. The action's
    /// pictures are from afterwards then.
    static inline const QString changesView = QStringLiteral("changesView");
    /// The attribute that is true when a click has closed the window, perhaps by its title bar, or its program asks
    /// first.
    static inline const QString closesWindow = QStringLiteral("closesWindow");

    /// The attribute that is true for Escape when it has closed a menu that had come after the last click.
    static inline const QString closesMenu = QStringLiteral("closesMenu");

    /// The attributes that name the folders from which files were copied, and into which they were pasted.
    static inline const QString sourceFolder = QStringLiteral("sourceFolder"), newFolder = QStringLiteral("newFolder");
    /// The attributes that name the first copied files, and tell how many there are.
    static inline const QString fileNames = QStringLiteral("fileNames"), fileCount = QStringLiteral("fileCount");

    /// The attribute that is true for an arrow key and its like. What they choose, as in a box, only pictures may tell.
    static inline const QString mayChoose = QStringLiteral("mayChoose");

    /// The attribute that names the keys which were held, such as "shift" and "control".
    static inline const QString modifiers = QStringLiteral("modifiers");
    /// The attribute that is true for a click with the middle button, which opens links and folders in a new tab.
    static inline const QString isMiddleClick = QStringLiteral("middleClick");
    /// The attribute that is 2 for the second click of a double click, and so on.
    static inline const QString clickCount = QStringLiteral("clickCount");

    QString schema = QStringLiteral("semantic.action/1");
    QString id;
    QString kind;                                  ///< "activate" for a click, "copy", "paste", "save" and others
    QString status = QStringLiteral("attempted");  ///< "observed" when it is known to have happened
    QString trigger;                               ///< how it was noticed, such as "keyboard-shortcut"
    std::vector<QString> targetLocatorRefs;        ///< of the place where the user was
    std::vector<QString> inputAssetRefs;
    std::vector<QString> outputAssetRefs;    ///< what came of it, such as the copied text
    std::vector<QString> evidenceAssetRefs;  ///< pictures of that moment
    JSONValue::Object attributes;            ///< what only some kinds have

    JSONValue::Object payload() const;

    /// The action that an event of this type tells; members that it lacks are empty. Nothing for other events, and for
    /// a damaged payload.
    static std::optional<SemanticAction> of(const SessionEvent& event);

    /// True for the kind itself and its variants: "save-as" is a "save".
    static bool isOfKind(QStringView action, QStringView kind);

    /// Whether the press that it began with was no click.
    static bool isDragging(QStringView action) {
        return action == drag || action == selectText || action == selectCells || action == selectFiles ||
               action == moveWindow;
    }

    /// Whether it is a kind of copying or cutting.
    static bool isCopying(QStringView action) { return action == copy || action == cut; }

    /// Whether it changes how the marked thing looks, as only office programs understand it.
    static bool changesLook(QStringView action) {
        return action == u"bold" || action == u"italic" || action == u"underline";
    }

    /// Whether a click on an element with this role only moves the cursor in its text.
    static bool onlyMovesCursor(const QString& elementRole);

    /// The name of the action that an event of any type tells.
    static QString idOf(const SessionEvent& event);

    bool operator==(const SemanticAction&) const = default;
    void describe(JsonMembers& json);
};
