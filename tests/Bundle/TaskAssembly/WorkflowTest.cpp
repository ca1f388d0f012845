#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Uuid.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

BundleSemanticAction action(const QString& id, qint64 occurredAtMs, const std::optional<QString>& context,
                            const QString& kind = u"activate"_s) {
    return {.id = id, .kind = kind, .occurredAtMs = occurredAtMs, .contextRef = context};
}

/// A complete observation of the screen; tests break it in one place.
BundleSemanticAction visibleState(const JSONValue::Object& changed = {}) {
    BundleSemanticAction seen = action(u"seen"_s, 1000, u"context-1"_s, u"visible-state-observation"_s);
    seen.evidenceAssetRefs = {u"screen-1"_s};
    seen.attributes = changed;
    seen.attributes.merge(JSONValue::Object{{u"schema"_s, u"screen.visible-state/v1"_s},
                                            {u"provenance"_s, u"vision-on-device"_s},
                                            {u"inferredInputAction"_s, false},
                                            {u"sourceAssetRef"_s, u"screen-1"_s},
                                            {u"screenCapturedAtMs"_s, 1000},
                                            {u"ocrStatus"_s, u"recognized"_s},
                                            {u"observedText"_s, u"已保存"_s}});
    return seen;
}

JSONValue textItems(const std::vector<JSONValue>& confidences) {
    JSONValue::Array items{u"no object"_s, JSONValue::Object{}};
    for (const JSONValue& confidence : confidences) items.push_back(JSONValue::Object{{u"confidence"_s, confidence}});
    return items;
}

/// A click as it is recorded: the press, and what it meant.
void addClick(std::vector<BundleSemanticAction>& actions, const std::optional<QString>& context,
              JSONValue::Object element, qint64 occurredAtMs = 1) {
    BundleSemanticAction& press = actions.emplace_back(action(u"press"_s, occurredAtMs, context, u"input.click"_s));
    press.sourceEventID = QUuid::createUuid();
    element[u"inputEventRef"_s] = uuidText(press.sourceEventID);
    actions.push_back(action(u"click"_s, occurredAtMs, context));
    actions.back().attributes = std::move(element);
}

JSONValue::Object element(const QString& role, const JSONValue& name = {}) {
    JSONValue::Object element{{u"elementRole"_s, role}};
    if (!name.isNull()) element[u"elementName"_s] = name;
    return element;
}

std::vector<std::vector<QString>> wordsOfSteps(const std::vector<BundleSemanticAction>& actions,
                                               const std::vector<ContextSnapshot>& contexts = {}) {
    std::vector<std::vector<QString>> steps;
    for (const auto& step : TaskAssembler::makeWorkflow(actions, contexts)) steps.push_back(step.actionsInWords());
    return steps;
}

std::vector<std::vector<QString>> actionsOfSteps(const std::vector<BundleSemanticAction>& actions) {
    std::vector<std::vector<QString>> steps;
    for (const auto& step : TaskAssembler::makeWorkflow(actions, {})) steps.push_back(step.sourceActionRefs);
    return steps;
}

}  // namespace

TEST(Workflow, IsOneStepForEachStretchInTheSameContext) {
    EXPECT_THAT(actionsOfSteps({action(u"a"_s, 1, u"x"_s), action(u"b"_s, 2, u"x"_s), action(u"c"_s, 3, u"y"_s),
                                action(u"d"_s, 4, u"x"_s), action(u"e"_s, 5, {}), action(u"f"_s, 6, {})}),
                ElementsAre(ElementsAre(u"a"_s, u"b"_s), ElementsAre(u"c"_s), ElementsAre(u"d"_s),
                            ElementsAre(u"e"_s, u"f"_s)));
    EXPECT_THAT(actionsOfSteps({}), IsEmpty());
}

TEST(Workflow, StepsTellWhereAndWhatWithoutRepeats) {
    std::vector<BundleSemanticAction> actions{action(u"a"_s, 1200, u"gone"_s), action(u"b"_s, 2000, u"context-1"_s),
                                              action(u"c"_s, 2500, u"context-1"_s, u"copy"_s),
                                              action(u"d"_s, 9000, u"context-1"_s)};
    actions[1].targetLocatorRefs = actions[3].targetLocatorRefs = {u"target-1"_s, u"target-2"_s};
    actions[2].evidenceAssetRefs = actions[3].evidenceAssetRefs = {u"screen-1"_s};
    const auto steps = TaskAssembler::makeWorkflow(
        actions, {{.id = u"context-1"_s, .applicationName = u"Calc"_s, .windowTitle = u"报价.ods"_s}});

    ASSERT_EQ(steps.size(), 2);
    EXPECT_EQ(steps[0].contextRef, u"gone"_s);
    EXPECT_EQ(steps[0].observedApplicationName, std::nullopt);
    EXPECT_EQ(steps[1].id, u"workflow-step-002"_s);
    EXPECT_EQ(steps[1].observedApplicationName, u"Calc"_s);
    EXPECT_EQ(steps[1].observedWindowTitle, u"报价.ods"_s);
    EXPECT_EQ(steps[1].startMs, 2000);
    EXPECT_EQ(steps[1].endMs, 9000);
    EXPECT_THAT(steps[1].actionKinds, ElementsAre(u"activate"_s, u"copy"_s));
    EXPECT_THAT(steps[1].targetLocatorRefs, ElementsAre(u"target-1"_s, u"target-2"_s));
    EXPECT_THAT(steps[1].evidenceAssetRefs, ElementsAre(u"screen-1"_s));
    EXPECT_EQ(steps[1].observedActionCount, 3);
    EXPECT_EQ(steps[1].visibleStateEvidence, std::nullopt);
}

TEST(Workflow, MarkersInAnotherWindowAreAStepThere) {
    std::vector<BundleSemanticAction> actions{action(u"a"_s, 1, u"x"_s), action(u"b"_s, 2, u"x"_s, u"focus.point"_s),
                                              action(u"c"_s, 3, u"x"_s, u"focus.region"_s), action(u"d"_s, 4, u"x"_s)};
    actions[1].attributes = {{u"elementWindow"_s, u"Prices"_s}, {u"elementApplication"_s, u"Calc"_s}};
    actions[2].attributes = actions[1].attributes;
    const auto steps = TaskAssembler::makeWorkflow(actions, {{.id = u"x"_s, .windowTitle = u"Letter"_s}});
    ASSERT_EQ(steps.size(), 3);
    EXPECT_EQ(steps[1].observedWindowTitle, u"Prices"_s);
    EXPECT_EQ(steps[1].observedApplicationName, u"Calc"_s);
    EXPECT_EQ(steps[2].observedWindowTitle, u"Letter"_s);
}

TEST(Workflow, StepsTellOneAfterAnotherWhatWasClicked) {
    std::vector<BundleSemanticAction> actions;
    const auto click = [&](const QString& name) { addClick(actions, u"x"_s, element(u"button"_s, name)); };
    click(u"Add line"_s);
    click(u"Add line"_s);
    actions.push_back(action(u"copy"_s, 2, u"x"_s, u"copy"_s));
    click(u"Save draft"_s);
    actions.push_back(action(u"copy"_s, 3, u"x"_s, u"copy"_s));
    actions.push_back(action(u"click"_s, 4, u"x"_s));
    actions.back().attributes = {{u"elementRole"_s, u"table cell"_s}};

    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionKinds, ElementsAre(u"input.click"_s, u"activate"_s, u"copy"_s));
    EXPECT_THAT(steps.at(0).actionsInWords(),
                ElementsAre(uR"(activate "Add line" (button), 2 times)"_s, u"copy"_s,
                            uR"(activate "Save draft" (button))"_s, u"copy"_s, u"activate table cell"_s));
}

TEST(Workflow, TellsADoubleClickAsOne) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"letter"_s, element(u"push button"_s, u"Bold"_s), 1);
    for (const int count : {1, 2}) {
        JSONValue::Object word = element(u"paragraph"_s, u"NAME"_s);
        if (count > 1) word[u"clickCount"_s] = count;
        addClick(actions, u"letter"_s, word, 1 + count);
    }
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(u"activate \"Bold\" (push button)"_s, u"double-click \"NAME\" (paragraph)"_s)));

    actions.clear();
    for (const int count : {1, 2}) addClick(actions, u"x"_s, {{u"clickCount"_s, count}}, count);
    EXPECT_THAT(wordsOfSteps(actions), ElementsAre(ElementsAre(u"double-click"_s))) << "its program tells nothing";
}

TEST(Workflow, ShowsTheWordThatADoubleClickHasMarked) {
    std::vector<BundleSemanticAction> actions;
    for (const int count : {1, 2}) {
        JSONValue::Object cell = element(u"table cell"_s, u"B3"_s);
        if (count > 1) cell[u"clickCount"_s] = count;
        addClick(actions, u"letter"_s, cell, count);
    }
    actions.back().kind = u"select-text"_s;
    actions.back().evidenceAssetRefs = {u"marked word"_s};
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(), ElementsAre(u"select-text \"B3\" (table cell)"_s));
    EXPECT_EQ(steps[0].tellingPictureRefs, (std::vector{u"marked word"_s}));
}

TEST(Workflow, StepsTellOnceThatTheUserMovedFromCellToCell) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"x"_s, element(u"table cell"_s, u"B2"_s));
    for (const auto& kind : {u"navigation"_s, u"press-return"_s, u"navigation"_s, u"press-return"_s, u"copy"_s,
                             u"navigation"_s, u"paste"_s, u"copy"_s, u"paste"_s}) {
        actions.push_back(action(kind, static_cast<qint64>(actions.size()), u"x"_s, kind));
    }
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(uR"(activate "B2" (table cell))"_s, u"navigation"_s, u"press-return"_s,
                                        u"copy"_s, u"navigation"_s, u"paste"_s, u"copy"_s, u"paste"_s)));
}

TEST(Workflow, TellsEachFieldOfAFormOnce) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& field : {QString(), u"Name"_s, u"Fee"_s, QString(), u"Fee"_s, QString(), u"Name"_s}) {
        actions.push_back(action(u"typed"_s, std::ssize(actions), u"x"_s, u"keyboard-input"_s));
        if (!field.isEmpty()) actions.back().attributes = element(u"entry"_s, field);
        actions.push_back(action(u"tab"_s, std::ssize(actions), u"x"_s, u"navigation"_s));
    }
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(u"keyboard-input"_s, u"navigation"_s, uR"(keyboard-input "Name" (entry))"_s,
                                        uR"(keyboard-input "Fee" (entry))"_s, u"keyboard-input"_s)))
        << "after the last field that has a name, others were filled";
}

TEST(Workflow, TellsNoReturnThatOnlyConfirmsAChoice) {
    std::vector<BundleSemanticAction> actions;
    const auto add = [&](const QString& kind, JSONValue::Object attributes) {
        actions.push_back(action(kind, std::ssize(actions), u"x"_s, kind));
        actions.back().attributes = std::move(attributes);
    };
    add(u"activate"_s, element(u"cell"_s, u"F6"_s));
    add(u"activate"_s, element(u"list item"_s, u"Post"_s));
    for (int returns = 0; returns < 2; ++returns) add(u"press-return"_s, {});
    EXPECT_THAT(
        wordsOfSteps(actions),
        ElementsAre(ElementsAre(uR"(activate "F6" (cell))"_s, uR"(activate "Post" (list item))"_s, u"press-return"_s)));
}

TEST(Workflow, TellsOnceWhoseListWasOpenedByAClickAndChosenFromByKeyboard) {
    std::vector<BundleSemanticAction> actions;
    const auto choose = [&](const std::vector<QString>& keys) {
        addClick(actions, u"x"_s, element(u"combo box"_s, u"Fee"_s));
        for (const QString& key : keys) actions.push_back(action(key, 2, u"x"_s, key));
        for (const auto& chosen : {element(u"combo box"_s, u"Fee"_s), element(u"menu item"_s, u"Youth"_s)}) {
            actions.push_back(action(u"choice"_s, 3, u"x"_s));
            actions.back().attributes = chosen;
        }
    };
    choose({u"navigation"_s, u"press-return"_s});
    choose({u"keyboard-input"_s, u"navigation"_s});
    const QString fee = uR"(activate "Fee" (combo box))"_s, youth = uR"(activate "Youth" (menu item))"_s;
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(fee, youth, fee, u"keyboard-input"_s, u"navigation"_s, fee, youth)));
}

TEST(Workflow, TellsHowFarEachColumnOfATableWasFilled) {
    std::vector<BundleSemanticAction> actions;
    const auto add = [&](const QString& kind, const QString& cell = {}) {
        actions.push_back(action(kind, std::ssize(actions), u"x"_s, kind));
        if (!cell.isEmpty()) actions.back().attributes = element(u"table cell"_s, cell);
    };
    for (const QString& row : {u"9"_s, u"10"_s, u"8"_s, u"11"_s}) {
        add(u"keyboard-input"_s, u'A' + row);
        add(u"navigation"_s);
        if (row != u"11") add(u"keyboard-input"_s, u"AA"_s + row);
        add(u"press-return"_s);
    }
    add(u"keyboard-input"_s, u"A13"_s);
    add(u"save"_s);
    add(u"keyboard-input"_s, u"A12"_s);
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(uR"(keyboard-input "A8:A11" (table cell))"_s, u"navigation"_s,
                                        uR"(keyboard-input "AA8:AA10" (table cell))"_s, u"press-return"_s,
                                        uR"(keyboard-input "A13" (table cell))"_s, u"save"_s,
                                        uR"(keyboard-input "A12" (table cell))"_s)));
}

TEST(Workflow, NamesThePicturesOfWhatNoWordTells) {
    std::vector<BundleSemanticAction> actions;
    const auto click = [&](const JSONValue::Object& clicked, const QString& picture) {
        addClick(actions, u"x"_s, clicked);
        actions.back().evidenceAssetRefs = {picture};
    };
    const auto type = [&](const QString& picture) {
        actions.push_back(action(u"typed"_s, 2, u"x"_s, u"keyboard-input"_s));
        actions.back().evidenceAssetRefs = {picture};
    };
    click(element(u"entry"_s, u"Name"_s), u"empty form"_s);
    type(u"filled in"_s);
    click(element(u"push button"_s, u"Save"_s), u"filled in"_s);
    click(element(u"AXWebArea"_s, u"Orders"_s), u"page"_s);
    click(element(u"drawing area"_s, u"Address blocks"_s), u"block"_s);
    click(element(u"paragraph"_s), u"cursor"_s);
    click(element(u"icon"_s), u"icon"_s);
    click(element(u"window"_s, u"Scans"_s), u"somewhere in the window"_s);
    click(element(u"panel"_s), u"empty place"_s);
    actions.back().occurredAtMs = 2;
    click(element(u"panel"_s), u"chosen"_s);
    actions.back().occurredAtMs = 3;
    type(u"deleted"_s);
    actions.back().occurredAtMs = 4;
    actions.push_back(action(u"return"_s, 5, u"x"_s, u"press-return"_s));
    actions.push_back(action(u"copy"_s, 4, u"y"_s, u"copy"_s));
    actions.back().evidenceAssetRefs = {u"copied"_s};

    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(
        steps.at(0).actionsInWords(),
        ElementsAre(uR"(activate "Name" (entry))"_s, u"keyboard-input"_s, uR"(activate "Save" (push button))"_s,
                    uR"(activate "Orders" (web page))"_s, uR"(activate "Address blocks" (drawing area))"_s,
                    u"activate paragraph"_s, u"activate icon (see its picture)"_s, u"activate (see its picture)"_s,
                    u"activate (see its picture)"_s, u"keyboard-input"_s, u"press-return"_s));
    EXPECT_THAT(steps[0].tellingPictureRefs.value(),
                ElementsAre(u"filled in"_s, u"page"_s, u"block"_s, u"icon"_s, u"somewhere in the window"_s, u"chosen"_s,
                            u"deleted"_s));
    EXPECT_EQ(steps.at(1).tellingPictureRefs, std::vector<QString>());
}

TEST(Workflow, NamesThePictureOfTheScreenOnWhichSomethingWasClicked) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"drawing"_s, {{u"point"_s, JSONValue::Object{{u"displayID"_s, 79}}}});
    const auto picturesAmong = [&](const std::vector<QString>& pictures) {
        actions.back().evidenceAssetRefs = pictures;
        return TaskAssembler::makeWorkflow(actions, {}).at(0).tellingPictureRefs.value();
    };
    EXPECT_THAT(picturesAmong({u"frame-1-display-78"_s, u"frame-2-display-79"_s}),
                ElementsAre(u"frame-2-display-79"_s));
    EXPECT_THAT(picturesAmong({u"frame-1-display-78"_s}), ElementsAre(u"frame-1-display-78"_s)) << "better than none";

    actions.push_back(action(u"typed"_s, 2, u"drawing"_s, u"keyboard-input"_s));
    EXPECT_THAT(picturesAmong({u"frame-3-display-79"_s, u"frame-1-display-78"_s}),
                ElementsAre(u"frame-1-display-78"_s, u"frame-3-display-79"_s));
}

TEST(Workflow, NamesTheLastPictureOfAForm) {
    std::vector<BundleSemanticAction> actions;
    const auto type = [&](const QString& picture) {
        actions.push_back(action(picture, 2, u"x"_s, u"keyboard-input"_s));
        actions.back().evidenceAssetRefs = {picture};
    };
    addClick(actions, u"x"_s, element(u"entry"_s, u"Name"_s));
    type(u"name"_s);
    addClick(actions, u"x"_s, element(u"combo box"_s, u"Fee"_s));
    addClick(actions, u"x"_s, element(u"menu item"_s, u"Youth"_s));
    addClick(actions, u"x"_s, element(u"entry"_s, u"Street"_s));
    type(u"name and street"_s);
    addClick(actions, u"x"_s, element(u"menu item"_s, u"Next page"_s));
    type(u"next page"_s);
    addClick(actions, u"x"_s, element(u"push button"_s, u"Save"_s));
    addClick(actions, u"x"_s, element(u"entry"_s, u"Name"_s));
    type(u"next name"_s);
    actions.push_back(action(u"tab"_s, 3, u"x"_s, u"navigation"_s));
    type(u"end of the form"_s);
    EXPECT_EQ(TaskAssembler::makeWorkflow(actions, {}).at(0).tellingPictureRefs,
              (std::vector{u"name and street"_s, u"next page"_s, u"next name"_s, u"end of the form"_s}));
}

TEST(Workflow, NamesThePictureOfWhatArrowKeysHaveChosen) {
    const auto picturesAfter = [](JSONValue::Object key) {
        std::vector<BundleSemanticAction> actions{action(u"key"_s, 1, u"x"_s, u"navigation"_s)};
        actions.back().attributes = std::move(key);
        for (const QString& button : {u"Save"_s, u"Close"_s}) {
            addClick(actions, u"x"_s, element(u"push button"_s, button), 2);
            actions.back().evidenceAssetRefs = {button};
        }
        return TaskAssembler::makeWorkflow(actions, {}).at(0).tellingPictureRefs.value();
    };
    EXPECT_THAT(picturesAfter({{u"mayChoose"_s, true}}), ElementsAre(u"Save"_s));
    EXPECT_THAT(picturesAfter({}), IsEmpty()) << "Tab only leads on";
}

TEST(Workflow, NamesOnePictureOfADragAndOfADoubleClick) {
    std::vector<BundleSemanticAction> actions;
    const auto click = [&](const QString& picture) {
        addClick(actions, u"x"_s, element(u"directory pane"_s));
        actions.back().evidenceAssetRefs = actions[actions.size() - 2].evidenceAssetRefs = {picture};
    };
    click(u"press"_s);
    BundleSemanticAction drag = actions.back();
    drag.kind = u"drag"_s;
    drag.evidenceAssetRefs = {u"press"_s, u"drop"_s};
    actions.push_back(drag);
    click(u"folder"_s);
    click(u"content of the folder"_s);
    actions.back().attributes[u"clickCount"_s] = 2;
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(),
                ElementsAre(u"drag directory pane"_s, u"double-click directory pane (see its picture)"_s));
    EXPECT_EQ(steps[0].tellingPictureRefs, (std::vector{u"drop"_s, u"folder"_s}));
}

TEST(Workflow, LeavesOutThatAWindowWasMoved) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"x"_s, element(u"push button"_s, u"Save"_s));
    addClick(actions, u"x"_s, element(u"push button"_s, u"Delete"_s));
    BundleSemanticAction move = actions.back();
    move.kind = u"move-window"_s;
    actions.push_back(move);
    addClick(actions, u"x"_s, element(u"title bar"_s));
    EXPECT_THAT(wordsOfSteps(actions), ElementsAre(ElementsAre(uR"(activate "Save" (push button))"_s)));
}

TEST(Workflow, TellsWhatWasDraggedWhereAndWhatWasCopiedFromWhere) {
    std::vector<BundleSemanticAction> actions;
    const auto drag = [&](JSONValue::Object attributes) {
        addClick(actions, u"x"_s, element(u"icon"_s, u"Scan.pdf"_s));
        attributes.merge(JSONValue::Object(actions.back().attributes));
        actions.push_back(action(u"drag"_s, 2, u"x"_s, u"drag"_s));
        actions.back().attributes = std::move(attributes);
        actions.back().evidenceAssetRefs = {valueIn(actions.back().attributes, u"dropName"_s).string() ? u"named"_s
                                                                                                       : u"seen"_s};
    };
    drag({{u"dropRole"_s, u"icon"_s}, {u"dropName"_s, u"Invoices"_s}, {u"dropWindow"_s, u"Club"_s}});
    drag({});
    for (const auto& keys : {u"cut"_s, u"paste"_s}) {
        actions.push_back(action(keys, 3, u"x"_s, keys));
        actions.push_back(action(u"copy"_s, 4, u"x"_s, u"copy"_s));
        actions.back().attributes = {{u"sourceFolder"_s, u"/home/a/Scans"_s}, {u"clipboardEventRef"_s, u"change"_s}};
    }
    actions.back().attributes[u"fileNames"_s] = std::vector{u"1.pdf"_s, u"2.pdf"_s};
    actions.back().attributes[u"fileCount"_s] = 9;
    actions.push_back(action(u"paste"_s, 5, u"x"_s, u"paste"_s));
    actions.back().attributes = {{u"newFolder"_s, u"/home/a/Done"_s}};
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(),
                ElementsAre(uR"(drag "Scan.pdf" (icon) to "Invoices" (icon) in window "Club")"_s,
                            uR"(drag "Scan.pdf" (icon))"_s, uR"(cut from folder "/home/a/Scans")"_s, u"paste"_s,
                            uR"(copy "1.pdf", "2.pdf" and 7 more from folder "/home/a/Scans")"_s,
                            uR"(paste into folder "/home/a/Done")"_s));
    EXPECT_EQ(steps[0].tellingPictureRefs, std::vector{u"seen"_s});
}

TEST(Workflow, LeavesOutWhatDidNothing) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"table"_s, element(u"table cell"_s, u"B2"_s));
    addClick(actions, {}, {});  // on the bare desktop
    addClick(actions, u"table"_s, element(u"panel"_s));
    addClick(actions, u"table"_s, element(u"menu"_s, u"File"_s));
    actions.push_back(action(u"escape"_s, 2, u"table"_s, u"dismiss-or-cancel"_s));
    actions.push_back(action(u"save"_s, 3, u"table"_s, u"save-as"_s));
    addClick(actions, u"table"_s, element(u"menu"_s, u"Insert"_s));
    actions.push_back(action(u"escape"_s, 4, u"dialog"_s, u"dismiss-or-cancel"_s));
    addClick(actions, u"letter"_s, element(u"filler"_s));
    addClick(actions, u"silent"_s, {});
    EXPECT_THAT(
        wordsOfSteps(actions),
        ElementsAre(ElementsAre(uR"(activate "B2" (table cell))"_s, u"save-as"_s, uR"(activate "Insert" (menu))"_s),
                    ElementsAre(u"dismiss-or-cancel"_s), ElementsAre(u"activate"_s), ElementsAre(u"activate"_s)));
}

TEST(Workflow, LeavesOutAButtonOfWhichOnlyAMenuCameThatWasClosedAgain) {
    const auto countAfter = [](const QString& role, bool closesMenu, const QString& between = {}) {
        std::vector<BundleSemanticAction> actions;
        addClick(actions, u"files"_s, element(role, u"Main Menu"_s));
        if (!between.isEmpty()) actions.push_back(action(between, 2, u"files"_s, between));
        actions.push_back(action(u"escape"_s, 3, u"files"_s, u"dismiss-or-cancel"_s));
        if (closesMenu) actions.back().attributes = {{u"closesMenu"_s, true}};
        actions.push_back(action(u"copy"_s, 4, u"files"_s, u"copy"_s));
        return wordsOfSteps(actions).at(0).size();
    };
    for (const QString& role : {u"push button"_s, u"toggle button"_s, u"push button menu"_s}) {
        EXPECT_EQ(countAfter(role, true), 1) << qPrintable(role);
    }
    EXPECT_EQ(countAfter(u"push button"_s, false), 3) << "it may have done something, and Escape as well";
    EXPECT_EQ(countAfter(u"entry"_s, true), 3) << "the keyboard stays there";
    EXPECT_EQ(countAfter(u"push button"_s, true, u"keyboard-input"_s), 4);
}

TEST(Workflow, LeavesOutKeysThatSurelyCopiedNothing) {
    const auto wordsOf = [](const std::vector<QString>& done, qint64 pauseMs = 1) {
        std::vector<BundleSemanticAction> actions;
        for (const QString& one : done) {
            const bool isChange = one.toInt() > 0;
            const QString kind = isChange ? u"clipboard.changed"_s : one;
            actions.push_back(action(one, std::ssize(actions) * pauseMs, u"x"_s, kind));
            actions.back().attributes = {{u"status"_s, u"attempted"_s}};
            if (!isChange) continue;
            actions.back().sourceEventID = QUuid::createUuid();
            actions.back().attributes = {{u"changeCount"_s, one.toInt()}};
            actions.push_back(action(one, actions.back().occurredAtMs, u"x"_s, u"copy"_s));
            actions.back().attributes = {{u"clipboardEventRef"_s, uuidText(actions[actions.size() - 2].sourceEventID)}};
        }
        return wordsOfSteps(actions).at(0);
    };
    EXPECT_THAT(wordsOf({u"copy"_s, u"paste"_s, u"copy"_s, u"1"_s, u"undo"_s, u"copy"_s, u"2"_s}),
                ElementsAre(u"paste"_s, u"copy"_s, u"undo"_s, u"copy"_s));
    EXPECT_THAT(wordsOf({u"copy"_s, u"paste"_s, u"copy"_s, u"2"_s}), ElementsAre(u"copy"_s, u"paste"_s, u"copy"_s))
        << "the first change may have been a password";
    EXPECT_THAT(wordsOf({u"copy"_s, u"paste"_s, u"1"_s, u"undo"_s, u"copy"_s}),
                ElementsAre(u"copy"_s, u"paste"_s, u"copy"_s, u"undo"_s, u"copy"_s));
    EXPECT_THAT(wordsOf({u"copy"_s, u"paste"_s, u"1"_s}, 6000), ElementsAre(u"paste"_s, u"copy"_s))
        << "what was chosen in a menu much later";
}

TEST(Workflow, TellsWhatWasCopiedWithItsKeysOnlyWhenItCameOfThem) {
    const auto wordsAfter = [](qint64 copiedAtMs) {
        std::vector<BundleSemanticAction> actions{action(u"keys"_s, 0, u"x"_s, u"cut"_s),
                                                  action(u"change"_s, copiedAtMs, u"x"_s, u"clipboard.changed"_s),
                                                  action(u"copy"_s, copiedAtMs, u"x"_s, u"copy"_s)};
        actions[1].sourceEventID = QUuid::createUuid();
        actions[1].attributes = {{u"changeCount"_s, 2}};  // the keys may have copied a password
        actions[2].attributes = {{u"sourceFolder"_s, u"/home/a/Scans"_s},
                                 {u"clipboardEventRef"_s, uuidText(actions[1].sourceEventID)}};
        return wordsOfSteps(actions).at(0);
    };
    EXPECT_THAT(wordsAfter(3000), ElementsAre(uR"(cut from folder "/home/a/Scans")"_s));
    EXPECT_THAT(wordsAfter(20'000), ElementsAre(u"cut"_s, uR"(copy from folder "/home/a/Scans")"_s));
}

TEST(Workflow, LeavesOutAClickInThePanelThatBroughtUpTheNextWindow) {
    const auto steps = [](const QString& button, const QString& application, qint64 clickCount = 1) {
        std::vector<BundleSemanticAction> actions;
        JSONValue::Object clicked = element(u"toggle button"_s, button);
        clicked[u"clickCount"_s] = clickCount;
        addClick(actions, u"panel"_s, std::move(clicked));
        actions.push_back(action(u"copy"_s, 2, u"letter"_s, u"copy"_s));
        return wordsOfSteps(actions, {{.id = u"panel"_s, .applicationName = application, .windowTitle = u"panel"_s},
                                      {.id = u"letter"_s, .applicationName = u"Writer"_s, .windowTitle = u"Letter"_s}});
    };
    EXPECT_THAT(steps(u"Letter"_s, u"Panel"_s), ElementsAre(ElementsAre(u"copy"_s)));
    for (const auto& [button, application] : {std::pair(u"Files"_s, u"Panel"_s), std::pair(u"Letter"_s, u"Writer"_s)}) {
        EXPECT_EQ(steps(button, application).size(), 2) << qPrintable(button + application);
    }
    EXPECT_EQ(steps(u"Letter"_s, u"Files"_s, 2).size(), 2) << "a double click opens a file";
}

TEST(Workflow, TellsWhatAClickDidOnAPartWithoutAName) {
    const auto stepAfter = [](std::vector<BundleSemanticAction> actions, JSONValue::Object part, qint64 seenAtMs,
                              qint64 nextSeenAtMs) {
        addClick(actions, u"page"_s, std::move(part), 1000);
        actions.push_back(action(u"copy"_s, 3000, u"next"_s, u"copy"_s));
        return wordsOfSteps(actions,
                            {{.id = u"page"_s, .offsetMs = seenAtMs}, {.id = u"next"_s, .offsetMs = nextSeenAtMs}})
            .front();
    };
    const JSONValue::Object empty = element(u"section"_s);
    JSONValue::Object control = empty;
    control[u"elementIsControl"_s] = true;
    EXPECT_THAT(stepAfter({}, empty, 1100, 3000), ElementsAre(u"activate window"_s));
    EXPECT_THAT(stepAfter({}, empty, 500, 3000), ElementsAre(u"activate"_s)) << "it was in front already";

    const std::vector saved{action(u"save"_s, 600, u"page"_s, u"save"_s)};
    EXPECT_THAT(stepAfter(saved, empty, 500, 3000), ElementsAre(u"save"_s));
    EXPECT_THAT(stepAfter(saved, empty, 500, 1500), ElementsAre(u"save"_s, u"activate"_s)) << "it opened something";
    EXPECT_THAT(stepAfter(saved, control, 500, 3000), ElementsAre(u"save"_s, u"activate"_s));
    JSONValue::Object mail = empty;
    mail[u"changesView"_s] = true;
    EXPECT_THAT(stepAfter(saved, mail, 500, 3000), ElementsAre(u"save"_s, u"activate"_s));
}

TEST(Workflow, TakesAMovedWindowForNoEffectOfTheClickBefore) {
    const ContextSnapshot before{.id = u"before"_s, .windowTitle = u"Order"_s, .windowFrame = {{10, 20, 300, 200, 1}}};
    const auto stepWhen = [&](const QString& title, const ScreenRect& frame) {
        std::vector actions{action(u"save"_s, 600, u"before"_s, u"save"_s)};
        addClick(actions, u"before"_s, element(u"panel"_s), 1000);
        const ContextSnapshot after{.id = u"after"_s, .offsetMs = 1500, .windowTitle = title, .windowFrame = frame};
        actions.push_back(action(u"copy"_s, 3000, u"after"_s, u"copy"_s));
        return wordsOfSteps(actions, {before, after}).front();
    };
    EXPECT_THAT(stepWhen(u"Order"_s, {900, 20, 300, 200, 2}), ElementsAre(u"save"_s));
    EXPECT_THAT(stepWhen(u"Sent"_s, {900, 20, 300, 200, 2}), ElementsAre(u"save"_s, u"activate"_s));
    EXPECT_THAT(stepWhen(u"Order"_s, {10, 20, 90, 50, 1}), ElementsAre(u"save"_s, u"activate"_s))
        << "it may be a dialog that is called like its window";
}

TEST(Workflow, TellsEachItemThatWasDraggedOutOfAListThatNamesNone) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& picture : {u"region"_s, u"quarter"_s}) {
        addClick(actions, u"x"_s, element(u"list item"_s));
        actions.push_back(action(u"drag"_s, 2, u"x"_s, u"drag"_s));
        actions.back().attributes = actions[actions.size() - 2].attributes;
        actions.back().attributes.merge(
            JSONValue::Object{{u"dropRole"_s, u"list"_s}, {u"dropName"_s, u"Row Fields:"_s}});
        actions.back().evidenceAssetRefs = {picture};
    }
    const auto step = TaskAssembler::makeWorkflow(actions, {}).at(0);
    const QString words = uR"(drag list item (see its picture) to "Row Fields:" (list))"_s;
    EXPECT_THAT(step.actionsInWords(), ElementsAre(words, words));
    EXPECT_THAT(step.tellingPictureRefs.value(), ElementsAre(u"region"_s, u"quarter"_s));
}

TEST(Workflow, TellsClicksWithoutNamesOneByOneWithTheirPictures) {
    std::vector<BundleSemanticAction> actions;
    const auto click = [&](JSONValue::Object on, const QString& picture, int count = 1) {
        if (count > 1) on[u"clickCount"_s] = count;
        addClick(actions, u"mails"_s, std::move(on), std::ssize(actions) + 1);
        actions.back().evidenceAssetRefs = {picture};
    };
    click({}, u"menu"_s);
    click({}, u"item of the menu"_s);
    click(element(u"static"_s), u"mail"_s);
    click(element(u"static"_s), u"mail"_s, 2);
    click(element(u"static"_s), u"mail"_s, 3);
    click(element(u"static"_s), u"next mail"_s);
    click(element(u"static"_s), u"next mail"_s, 2);
    click(element(u"paragraph"_s), u"text"_s);
    click(element(u"paragraph"_s), u"text"_s);
    const auto step = TaskAssembler::makeWorkflow(actions, {}).at(0);
    EXPECT_THAT(step.actionsInWords(),
                ElementsAre(u"activate (see its picture)"_s, u"activate (see its picture)"_s,
                            u"double-click static (see its picture)"_s, u"double-click static (see its picture)"_s,
                            u"activate paragraph"_s));
    EXPECT_EQ(step.tellingPictureRefs, (std::vector{u"menu"_s, u"item of the menu"_s, u"mail"_s, u"next mail"_s}));

    actions.push_back(action(u"mark"_s, 90, u"mails"_s, u"select-text"_s));
    actions.back().attributes = element(u"paragraph"_s);
    EXPECT_EQ(TaskAssembler::makeWorkflow(actions, {}).at(0).actionsInWords().back(), u"select-text paragraph"_s);
    EXPECT_EQ(TaskAssembler::makeWorkflow(actions, {}).at(0).actionsInWords().size(), 5)
        << "the click before it has only set the cursor";
}

TEST(Workflow, TellsHowFarCellsWereMarkedOrThatAPictureShowsIt) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& last : {u"F7"_s, QString()}) {
        actions.push_back(action(u"mark"_s, 1, u"x"_s, u"select-cells"_s));
        actions.back().attributes = element(u"table cell"_s, u"F5"_s);
        actions.back().attributes[u"inputEventRef"_s] = u"press"_s;
        actions.back().evidenceAssetRefs = {u"marked to "_s + last};
        if (last.isEmpty()) continue;
        actions.back().attributes[u"dropRole"_s] = u"table cell"_s;
        actions.back().attributes[u"dropName"_s] = last;
    }
    actions.push_back(action(u"mark"_s, 1, u"x"_s, u"select-files"_s));
    actions.back().attributes[u"inputEventRef"_s] = u"press"_s;
    actions.back().evidenceAssetRefs = {u"marked files"_s};
    const auto step = TaskAssembler::makeWorkflow(actions, {}).at(0);
    EXPECT_THAT(step.actionsInWords(), ElementsAre(uR"(select-cells "F5" (table cell) to "F7" (table cell))"_s,
                                                   uR"(select-cells from "F5" (table cell) (see its picture))"_s,
                                                   u"select-files (see its picture)"_s));
    EXPECT_EQ(step.tellingPictureRefs, (std::vector{u"marked to "_s, u"marked files"_s}));
}

TEST(Workflow, ShowsWhatWasChosenAmongPartsWithoutNames) {
    std::vector<BundleSemanticAction> actions;
    const auto click = [&](JSONValue::Object on, const QString& picture) {
        addClick(actions, u"dialog"_s, std::move(on), std::ssize(actions) + 1);
        actions.back().evidenceAssetRefs = {picture};
    };
    const JSONValue::Object row = element(u"filler"_s);
    JSONValue::Object opening = row;
    opening[u"clickCount"_s] = 2;
    opening[u"changesView"_s] = true;
    JSONValue::Object open = element(u"push button"_s, u"Open"_s);
    open[u"closesWindow"_s] = true;
    click(row, u"empty place"_s);
    click(row, u"folder"_s);
    click(opening, u"files of the folder"_s);
    click(row, u"file"_s);
    click(open, u"button"_s);
    click(element(u"AXWebArea"_s, u"Customers"_s), u"page"_s);
    click(element(u"push button"_s, u"⋮"_s), u"row"_s);
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(),
                ElementsAre(u"double-click (see its picture)"_s, u"activate (see its picture)"_s,
                            uR"(activate "Open" (push button))"_s, uR"(activate "Customers" (web page))"_s,
                            uR"(activate "⋮" (push button))"_s));
    EXPECT_THAT(steps[0].tellingPictureRefs.value(), ElementsAre(u"folder"_s, u"file"_s, u"page"_s, u"row"_s));
}

TEST(Workflow, TakesTheTitleOfAListForNothingThatLiesInIt) {
    std::vector<BundleSemanticAction> actions;
    addClick(actions, u"tasks"_s, element(u"table"_s, u"Tasks"_s));
    actions.back().evidenceAssetRefs = {u"task"_s};
    JSONValue::Object item = element(u"menu item"_s, u"Delete"_s);
    item[u"menuOwnerRole"_s] = u"table"_s;
    item[u"menuOwnerName"_s] = u"Tasks"_s;
    addClick(actions, u"tasks"_s, item, 2);
    const auto step = TaskAssembler::makeWorkflow(actions, {}).at(0);
    EXPECT_THAT(step.actionsInWords(),
                ElementsAre(u"activate table (see its picture)"_s, uR"(activate "Delete" (menu item))"_s));
    EXPECT_THAT(step.tellingPictureRefs.value(), ElementsAre(u"task"_s));
}

TEST(Workflow, TellsHowOftenSomethingWasUndoneOrClosedOrAnotherShortcutPressed) {
    std::vector<BundleSemanticAction> actions;
    const auto press = [&](const QString& kind, const JSONValue::Object& attributes = {}) {
        actions.push_back(action(kind, std::ssize(actions), u"letter"_s, kind));
        actions.back().attributes = attributes;
    };
    for (const QString& kind : {u"undo"_s, u"undo"_s, u"redo"_s, u"save"_s, u"save"_s}) press(kind);
    for (const QString& keys : {u"Ctrl+-"_s, u"Ctrl+-"_s, u"Ctrl+-"_s, u"Ctrl+P"_s, u"Ctrl+-"_s}) {
        press(u"press-shortcut"_s, {{u"elementName"_s, keys}});
    }
    for (int tab = 0; tab < 2; ++tab) press(u"close-tab"_s, element(u"page tab"_s, u"New Tab"_s));
    EXPECT_THAT(TaskAssembler::makeWorkflow(actions, {}).at(0).actionsInWords(),
                ElementsAre(u"undo, 2 times"_s, u"redo"_s, u"save"_s, uR"(press-shortcut "Ctrl+-", 3 times)"_s,
                            uR"(press-shortcut "Ctrl+P")"_s, uR"(press-shortcut "Ctrl+-")"_s,
                            uR"(close-tab "New Tab" (page tab), 2 times)"_s));
}

TEST(Workflow, TellsThatAClickWithCtrlTookSomethingOutOfTheSelectionAgain) {
    const auto wordsOf = [](const std::vector<std::pair<QString, int>>& clicks) {
        std::vector<BundleSemanticAction> actions;
        for (const auto& [key, count] : clicks) {
            JSONValue::Object file = element(u"icon"_s, u"Scan.pdf"_s);
            if (!key.isEmpty()) file[u"modifiers"_s] = std::vector{key};
            if (count > 1) file[u"clickCount"_s] = count;
            addClick(actions, u"files"_s, file, std::ssize(actions));
        }
        return wordsOfSteps(actions).at(0);
    };
    const QString ctrl = u"control"_s, twice = uR"(ctrl-click "Scan.pdf" (icon), 2 times)"_s;
    EXPECT_THAT(wordsOf({{ctrl, 1}, {ctrl, 1}}), ElementsAre(twice));
    EXPECT_THAT(wordsOf({{ctrl, 1}, {ctrl, 2}}), ElementsAre(twice)) << "as fast as a double click";
    EXPECT_THAT(wordsOf({{QString(), 1}, {ctrl, 2}}),
                ElementsAre(uR"(activate "Scan.pdf" (icon))"_s, uR"(ctrl-click "Scan.pdf" (icon))"_s));
    EXPECT_THAT(wordsOf({{QString(), 1}, {QString(), 2}}), ElementsAre(uR"(double-click "Scan.pdf" (icon))"_s));
}

TEST(Workflow, TellsATripleClickOnlyInATextWhereItMarksAParagraph) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& role : {u"paragraph"_s, u"push button"_s}) {
        for (const int count : {1, 2, 3}) {
            JSONValue::Object attributes = element(role, u"Next"_s);
            if (count > 1) attributes[u"clickCount"_s] = count;
            addClick(actions, u"letter"_s, attributes, std::ssize(actions));
        }
    }
    EXPECT_THAT(TaskAssembler::makeWorkflow(actions, {}).at(0).actionsInWords(),
                ElementsAre(uR"(triple-click "Next" (paragraph))"_s, uR"(double-click "Next" (push button))"_s));
}

TEST(Workflow, TellsWhatWasChosenBeforeItWasFormattedOrDeleted) {
    for (const QString& kind : {u"bold"_s, u"fill-down"_s, u"press-delete"_s, u"press-shortcut"_s}) {
        std::vector<BundleSemanticAction> actions;
        addClick(actions, u"sheet"_s, element(u"push button"_s, u"Sort"_s));
        addClick(actions, u"sheet"_s, element(u"panel"_s), 2);
        actions.back().evidenceAssetRefs = {u"header of the row"_s};
        actions.push_back(action(u"then"_s, 3, u"sheet"_s, kind));
        EXPECT_THAT(TaskAssembler::makeWorkflow(actions, {}).at(0).actionsInWords(),
                    ElementsAre(uR"(activate "Sort" (push button))"_s, u"activate (see its picture)"_s, kind));
    }
}

TEST(Workflow, ShowsWhatWasMarkedInAText) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& role : {u"text"_s, u"section"_s}) {
        addClick(actions, u"page"_s, element(role));
        actions[actions.size() - 2].evidenceAssetRefs = {u"press in "_s + role};
        BundleSemanticAction& mark = actions.emplace_back(actions.back());
        mark.kind = u"select-text"_s;
        mark.evidenceAssetRefs = {u"press in "_s + role, role};
    }
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(), ElementsAre(u"select-text text"_s, u"select-text"_s));
    EXPECT_THAT(steps[0].tellingPictureRefs.value(), ElementsAre(u"text"_s, u"section"_s));
}

TEST(Workflow, TellsToWhatAnItemOfAMenuWasDoneAndWhichClickClosedAWindow) {
    std::vector<BundleSemanticAction> actions;
    JSONValue::Object item = element(u"menu item"_s, u"Rename…"_s);
    item[u"menuOwnerRole"_s] = u"icon"_s;
    item[u"menuOwnerName"_s] = u"Scan.pdf"_s;
    addClick(actions, u"files"_s, item);
    for (JSONValue::Object titleBar : {JSONValue::Object(), element(u"panel"_s), element(u"frame"_s, u"Scan"_s)}) {
        titleBar[u"closesWindow"_s] = true;
        addClick(actions, u"viewer"_s, titleBar);
        actions.back().evidenceAssetRefs = {u"picture"_s};
        actions.push_back(action(u"copy"_s, 2, u"viewer"_s, u"copy"_s));
    }
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(), ElementsAre(uR"(activate "Rename…" (menu item) of "Scan.pdf")"_s));
    EXPECT_THAT(steps.at(1).actionsInWords(),
                ElementsAre(u"close window"_s, u"copy"_s, u"close window"_s, u"copy"_s, u"close window"_s, u"copy"_s));
    EXPECT_EQ(steps[1].tellingPictureRefs, std::vector<QString>()) << "the words tell all";
}

TEST(Workflow, ShowsOnWhatAMenuWasOpenedThatHasNoName) {
    std::vector<BundleSemanticAction> actions;
    for (const QString& owner : {u"table cell"_s, u"text"_s, u"panel"_s}) {
        JSONValue::Object item = element(u"menu item"_s, u"Delete from "_s + owner);
        item[u"menuOwnerRole"_s] = owner;
        addClick(actions, u"mails"_s, item);
        actions.back().evidenceAssetRefs = {owner};
    }
    const auto steps = TaskAssembler::makeWorkflow(actions, {});
    EXPECT_THAT(steps.at(0).actionsInWords(),
                ElementsAre(uR"(activate "Delete from table cell" (menu item) (see its picture))"_s,
                            uR"(activate "Delete from text" (menu item))"_s,
                            uR"(activate "Delete from panel" (menu item) (see its picture))"_s));
    EXPECT_THAT(steps[0].tellingPictureRefs.value(), ElementsAre(u"table cell"_s, u"panel"_s));
}

TEST(Workflow, TellsTheNewNameOfADocumentWhereItWasSaved) {
    std::vector actions{action(u"save"_s, 1, u"Payment list.ods"_s, u"save-as"_s),
                        action(u"saved"_s, 2, u"Payments.ods"_s, u"saved-as"_s),
                        action(u"copy"_s, 3, u"Payments.ods"_s, u"copy"_s)};
    actions[1].attributes = {{u"elementName"_s, u"Payments.ods"_s}};
    EXPECT_THAT(wordsOfSteps(actions),
                ElementsAre(ElementsAre(u"save-as"_s, uR"(saved-as "Payments.ods")"_s), ElementsAre(u"copy"_s)));
}

TEST(Workflow, VisibleStatesCountApartAndDoNotLengthenAStep) {
    const auto steps = TaskAssembler::makeWorkflow(std::vector(5, visibleState()), {});
    ASSERT_EQ(steps.size(), 2);
    EXPECT_EQ(steps[0].observedActionCount, 0);
    EXPECT_EQ(steps[0].visibleStateEvidence->size(), 4);
    EXPECT_EQ(steps[1].visibleStateEvidence->size(), 1);
}

TEST(Workflow, KeepsTheBeginningOfAVisibleText) {
    const auto observed = [](const JSONValue::Object& changed) {
        return TaskAssembler::makeWorkflow({visibleState(changed)}, {}).at(0).visibleStateEvidence->at(0);
    };
    const QString family = u"👨‍👩‍👧"_s;
    EXPECT_EQ(observed({{u"observedText"_s, family.repeated(8000)}}).observedText, family.repeated(1200));
    EXPECT_EQ(observed({{u"textItems"_s, textItems({1, 0.25, u"0.1"_s})}}).confidenceFloor, 0.25);
    EXPECT_EQ(observed({{u"textItems"_s, textItems({})}}).confidenceFloor, std::nullopt);
    EXPECT_EQ(observed({{u"ocrStatus"_s, u"empty"_s}, {u"observedText"_s, u""_s}}).ocrStatus, u"empty"_s);
}

TEST(Workflow, LeavesOutVisibleStatesThatAreNotInOrder) {
    const std::pair<QString, JSONValue> faults[] = {
        {u"schema"_s, u"screen.visible-state/v2"_s},
        {u"provenance"_s, JSONValue()},
        {u"inferredInputAction"_s, true},
        {u"inferredInputAction"_s, 0},
        {u"sourceAssetRef"_s, u"screen-2"_s},
        {u"screenCapturedAtMs"_s, 1001},
        {u"screenCapturedAtMs"_s, 1000.5},
        {u"ocrStatus"_s, u"empty"_s},
        {u"ocrStatus"_s, u"unsure"_s},
        {u"observedText"_s, u"字"_s.repeated(8001)},
        {u"textItems"_s, textItems({0.5, 1.01})},
        {u"textItems"_s, textItems({-0.2})},
    };
    for (const auto& [key, value] : faults) {
        EXPECT_THAT(TaskAssembler::makeWorkflow({visibleState({{key, value}})}, {}), IsEmpty()) << key.toStdString();
    }
    BundleSemanticAction withTarget = visibleState();
    withTarget.targetLocatorRefs = {u"target-1"_s};
    EXPECT_THAT(TaskAssembler::makeWorkflow({withTarget}, {}), IsEmpty());
}
