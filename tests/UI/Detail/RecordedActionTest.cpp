#include "Bundle/TaskAssembly/StepActions.h"
#include "Core/Models/Session/SemanticAction.h"
#include "UI/Detail/RecordedAction.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Action = SemanticAction;

TEST(RecordedAction, IsToldInTheUsersWords) {
    const JSONValue::Object icon{{Action::elementRole, u"icon"_s}, {Action::elementName, u"A to B (1)"_s}};
    const auto with = [](JSONValue::Object attributes, const JSONValue::Object& more) {
        attributes.insert(more.begin(), more.end());
        return attributes;
    };
    const JSONValue::Object files{{Action::fileNames, std::vector{u"a.pdf"_s, u"b.pdf"_s}},
                                  {Action::sourceFolder, u"/home/a/Scans"_s}};
    const struct {
        QString kind;
        JSONValue::Object attributes;
        QString text;
    } cases[] = {
        {u"activate"_s, {}, u"Click"_s},
        {u"activate"_s, {{Action::elementRole, u"paragraph"_s}}, u"Click a paragraph"_s},
        {u"activate"_s, {{Action::elementName, u"Say \"x\""_s}}, u"Click “Say \"x\"”"_s},
        {u"activate"_s, with(icon, {{Action::clickCount, 2}}), u"Double-click “A to B (1)”"_s},
        {u"activate"_s, with(icon, {{Action::modifiers, std::vector{u"control"_s}}}), u"Ctrl-click “A to B (1)”"_s},
        {u"activate"_s, with(icon, {{Action::isMiddleClick, true}}), u"Middle-click “A to B (1)”"_s},
        {u"activate"_s, with(icon, {{Action::isMiddleClick, true}, {Action::clickCount, 2}}),
         u"Middle-click “A to B (1)”"_s},
        {Action::closeTab, with(icon, {{Action::isMiddleClick, true}}), u"Close the tab “A to B (1)”"_s},
        {u"activate"_s, with(icon, {{Action::closesWindow, true}}), u"Click “A to B (1)”"_s},
        {u"activate"_s, {{Action::elementRole, u"panel"_s}, {Action::closesWindow, true}}, u"Close the window"_s},
        {u"activate"_s,
         {{Action::elementRole, u"check menu item"_s},
          {Action::elementName, u"Rename…"_s},
          {Action::menuOwnerRole, u"icon"_s},
          {Action::menuOwnerName, u"Scan.pdf"_s}},
         u"Click “Rename…” in the menu of “Scan.pdf”"_s},
        {Action::keyboardInput, icon, u"Type or delete in “A to B (1)”"_s},
        {Action::pressDelete, icon, u"Press Delete on “A to B (1)”"_s},
        {Action::pressReturn, icon, u"Press Return on “A to B (1)”"_s},
        {Action::pressShortcut, {{Action::elementName, u"Ctrl+P"_s}}, u"Press “Ctrl+P”"_s},
        {Action::copy, files, u"Copy “a.pdf”, “b.pdf”"_s},
        {Action::cut, with(files, {{Action::fileCount, 9}}), u"Cut “a.pdf”, “b.pdf” and 7 more"_s},
        {u"paste"_s, {{Action::newFolder, u"/home/a/Done"_s}}, u"Paste"_s},
        {u"paste"_s, icon, u"Paste in “A to B (1)”"_s},
        {Action::drag, icon, u"Drag “A to B (1)”"_s},
        {Action::drag, with(icon, {{Action::dropWindow, u"Club"_s}}), u"Drag “A to B (1)” to the window “Club”"_s},
        {Action::drag,
         with(icon, {{Action::dropRole, u"icon"_s}, {Action::dropName, u"C to D"_s}, {Action::dropWindow, u"Club"_s}}),
         u"Drag “A to B (1)” to “C to D”"_s},
        {Action::drag, with(icon, {{Action::dropRole, u"table cell"_s}}), u"Drag “A to B (1)” to a table cell"_s},
        {Action::drag, {{Action::dropRole, u"page tab list"_s}}, u"Drag"_s},
        {Action::selectCells,
         {{Action::elementName, u"F5"_s}, {Action::dropRole, u"table cell"_s}, {Action::dropName, u"F7"_s}},
         u"Select “F5” to “F7”"_s},
        {Action::selectCells, {{Action::elementName, u"F5"_s}}, u"Select cells from “F5” on"_s},
        {Action::selectFiles, {}, u"Select files with a frame"_s},
        {Action::savedAs, {{Action::elementName, u"Payments.ods"_s}}, u"Saved as “Payments.ods”"_s},
        {u"focus.point"_s, {{Action::elementName, u"A\u2028 2. B"_s}}, u"Mark “A 2. B”"_s},
        {u"crop"_s, {}, u"crop"_s},
    };
    for (const auto& [kind, attributes, text] : cases) {
        std::vector<StepAction> told;
        StepActions::tell({.kind = kind, .attributes = attributes}, told);
        ASSERT_THAT(told, testing::SizeIs(1));
        EXPECT_EQ(recordedActionText(told[0]), text) << qPrintable(kind);
    }
}

TEST(RecordedAction, TellsHowOftenAShortcutWasPressed) {
    EXPECT_EQ(recordedActionText({.kind = u"undo"_s, .times = 3}), u"Undo, 3 times");
    EXPECT_EQ(recordedActionText({.kind = Action::pressShortcut, .element = {{.name = u"Ctrl+-"_s}}, .times = 2}),
              u"Press “Ctrl+-”, 2 times");
}

TEST(RecordedAction, TellsWhatWasDoneAgainByTheNumberOfTheStep) {
    const StepAction::Element window{u"window"_s, u"Scan 7.pdf"_s};
    EXPECT_EQ(recordedActionText({.kind = u"repeat"_s, .repeatedSteps = {{3, 4}}, .times = 5}),
              u"Repeat steps 3, 4, 5 times");
    EXPECT_EQ(recordedActionText(
                  {.kind = u"repeat"_s, .element = window, .repeatedSteps = {{4}}, .names = {{u"B6"_s, u"C6"_s}}}),
              u"Repeat step 4 in “Scan 7.pdf”: “B6”, “C6”");
    EXPECT_EQ(recordedActionText({.kind = u"go-to"_s, .element = window}), u"Go to “Scan 7.pdf”");
}
