#pragma once

#include "Core/Json/JsonRecord.h"

/// Something that was done in a step of a recording, and to what. Names are what other programs call their parts.
///
/// ActionWords tells it to agents, and the task's page to the user.
struct StepAction {
    /// A part of a window, in the words of its program.
    struct Element {
        std::optional<QString> role;  ///< such as "push button"
        std::optional<QString> name;  ///< such as "Save draft"

        bool isKnown() const { return role || name; }
        /// Of a menu or a list
        bool isItem() const { return role == u"menu item" || role == u"list item"; }

        bool operator==(const Element&) const = default;
        void describe(JsonMembers& json);
    };

    QString kind;  ///< such as "activate", "double-click" or "copy"
    /// To what it was done, or into what something was pasted. Of cells that were filled one below the other, the name
    /// tells the first and the last: "B5:B53".
    std::optional<Element> element;
    std::optional<bool> isOnlyPictured;         ///< no word tells to what, but a picture that the step names
    std::optional<QString> menuOwner;           ///< on what the menu was opened of which the element is an item
    std::optional<std::vector<QString>> files;  ///< the names of the first ones that were copied
    std::optional<qint64> moreFiles;            ///< how many were copied beside these
    std::optional<Element> target;              ///< onto what it was dragged
    std::optional<QString> targetWindow;        ///< into which it was dragged, if that is another one
    std::optional<QString> sourceFolder;        ///< from which files were taken
    std::optional<QString> newFolder;           ///< into which they came
    /// Of the kind "repeat": the numbers of the steps that were done again, and to what, in the order of these steps.
    /// The element is the window, if it was another one.
    std::optional<std::vector<qint64>> repeatedSteps;
    std::optional<std::vector<QString>> names;
    std::optional<qint64> times;  ///< if that was more than once in a row

    /// Counts once more what was done again in the same way. False when it was something else.
    bool counts(const StepAction& again);

    bool operator==(const StepAction&) const = default;
    void describe(JsonMembers& json);
};
