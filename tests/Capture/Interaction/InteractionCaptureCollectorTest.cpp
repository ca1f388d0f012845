#include "Capture/Interaction/InteractionCaptureCollector.h"
#include "Capture/Sentinel/RuleBasedLiveContextSentinel.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Uuid.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Support/CaptureContext.h"
#include "Support/FakeClock.h"
#include "Support/FakeEquipment.h"
#include "Support/FakeInputTap.h"
#include "Support/Printing.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct UnderPointer final : ClickedElements {
    ClickedElement element;
    int timesForgotten = 0;
    bool isListOpen = false;
    bool isWatched = false;

    void start() override { isWatched = true; }
    void stop() override { isWatched = false; }
    Async<ClickedElement> at(const ObservedInputEvent&) override { return tell(element); }
    Async<ClickedElement> underDrop(ObservedInputEvent) override { return tell(element); }
    void noteRepeatedPress() override {}
    bool haveOpenedList() const override { return isListOpen; }
    void forget() override { ++timesForgotten; }

  private:
    static Async<ClickedElement> tell(ClickedElement element) { co_return element; }
};

struct WithKeyboard final : FilledFields {
    std::optional<ClickedElement> field = ClickedElement();
    bool isInListNow = false;
    ChoiceHandler choose;

    void start(ChoiceHandler handler) override { choose = std::move(handler); }
    Async<> stop() override { co_return; }
    void note(const ObservedInputEvent&) override {}
    Async<std::optional<ClickedElement>> fieldOf(std::optional<Typing> typing, quint32) override {
        co_return typing ? field : std::nullopt;
    }
    bool isInList() const override { return isInListNow; }
};

/// The installed ones, which GLib looks for once.
struct Programs {
    Programs() {
        folder.write("applications/letters.desktop",
                     "[Desktop Entry]\nType=Application\nName=Letters\nExec=sh\nCategories=Office;WordProcessor;\n");
        folder.write("applications/browser.desktop",
                     "[Desktop Entry]\nType=Application\nName=Browser\nExec=sh\nCategories=Network;WebBrowser;\n");
        folder.write("applications/sheets.desktop",
                     "[Desktop Entry]\nType=Application\nName=Sheets\nExec=sh\nCategories=Office;Spreadsheet;\n");
        folder.write("applications/shapes.desktop",
                     "[Desktop Entry]\nType=Application\nName=Shapes\nExec=sh\nCategories=Office;VectorGraphics;\n");
        folder.write("applications/pages.desktop",
                     "[Desktop Entry]\nType=Application\nName=Pages\nExec=sh\nCategories=Viewer;VectorGraphics;\n");
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    }
    const TemporaryFolder folder;
};
const Programs programs;

class InteractionCaptureCollectorTest : public testing::Test {
  protected:
    InteractionCaptureCollectorTest() {
        lookAt(u"letter"_s);
        runAsync(collector.start(context));
        collector.noteAllStarted();
    }

    void lookAt(const QString& snapshot, qint32 process = 42) {
        test.frontmostProcess = process;
        test.snapshots = {{.id = snapshot,
                           .windowTitle = snapshot + u" window"_s,
                           .targetLocators = {{.id = snapshot + u".title"_s}}}};
    }
    void send(ObservedInputEvent event) { sendTo(tap->observer, std::move(event)); }
    void sendTo(const InputTap::Observer& observer, ObservedInputEvent event) {
        event.time = clock.monotonic();
        event.location = {480, 270};
        if (event.clickCount == 1) ++firstPress;
        event.firstPress = firstPress;
        if (event.frontmost == std::nullopt) event.frontmost = RunningApplication{.processIdentifier = 42};
        if (event.target == std::nullopt) event.target = event.frontmost;
        observer(event);
    }
    void press(ObservedKey key, Qt::KeyboardModifiers modifiers = {}) {
        send({.kind = ObservedInputKind::keyDown, .modifiers = modifiers, .key = key});
    }
    void click() { send({.kind = ObservedInputKind::pointerDown, .clickCount = 1}); }
    void scroll() { send({.kind = ObservedInputKind::scroll, .scrollDelta = {0, -1}}); }

    std::vector<SessionEvent> events() {
        runPendingEvents();
        return context.recorder->snapshot();
    }
    std::vector<QString> types() {
        std::vector<QString> types;
        for (const SessionEvent& event : events()) types.push_back(event.type);
        return types;
    }
    static const JSONValue& value(const SessionEvent& event, const QString& key) { return valueIn(event.payload, key); }
    Async<std::vector<QString>> show(QString frame, QString reason) {
        pictures.push_back(reason);
        co_return std::vector{std::move(frame)};
    }

    static constexpr quint32 panel = 90;

    FakeClock clock;
    FakeEquipment test;
    const CaptureSessionContext context = [this] {
        clock.advance(1h);
        return beginningNow({}, clock);
    }();
    const SessionEquipment equipment = test.maker()({});
    std::chrono::nanoseconds firstPress{};
    const std::shared_ptr<FakeInputTap> tap = std::make_shared<FakeInputTap>();
    QString shown = u"frame"_s;       ///< what is on the screen while keys are pressed
    std::vector<QString> pictures;    ///< the reasons for which one was asked for
    std::optional<QString> change;    ///< the picture of what a click has changed
    std::optional<Promise<>> camera;  ///< when set, pictures take until it is resolved
    std::vector<ObservedKey> windowSwitch;
    std::vector<SentinelObservation> observations;
    const std::shared_ptr<UnderPointer> underPointer = std::make_shared<UnderPointer>();
    const std::shared_ptr<WithKeyboard> withKeyboard = std::make_shared<WithKeyboard>();
    PastedFolder pastedFolder;  ///< none unless files were copied
    InteractionCaptureCollector::Surroundings surroundings() {
        return {
            .keyframes = [this](QString reason) -> Async<std::vector<QString>> {
                pictures.push_back(reason);
                if (camera) co_await camera->future();
                co_return std::vector{u"frame"_s};
            },
            .keyPress = [this](QString reason) { return show(shown, std::move(reason)); },
            .changeFromNow =
                [this] {
                    return [this](QString, const auto&) -> Async<std::vector<QString>> {
                        co_return change ? std::vector{*change} : std::vector<QString>();
                    };
                },
            .noteWords = [](bool) {},
            .noteWindowSwitch = [this](ObservedKey key) { windowSwitch.push_back(key); },
            .noteChoice = [] {},
            .context = *equipment.context,
            .sentinel = [this](const SentinelObservation& observation) { observations.push_back(observation); },
            .displayContaining = [](QPointF) { return DesktopDisplay{7, QRect(0, 0, 1920, 1080)}; },
            .clickedElements = underPointer,
            .filledFields = withKeyboard,
            .pastedFolder = [this] { return pastedFolder; },
            .dropFolder = [](const QString&, const QString& name,
                             Date) { return name == u"Moved.pdf" ? std::optional(u"/home/a/Done"_s) : std::nullopt; },
            .isPanel = [](quint32 window) { return window == panel; }};
    }
    InteractionCaptureCollector collector{clock, tap, surroundings()};
};

TEST_F(InteractionCaptureCollectorTest, KeepsNothingOfTypingAndSwitchingWindows) {
    press(ObservedKey::c);
    press(ObservedKey::alt);
    press(ObservedKey::tab, Qt::AltModifier);  // leads to another window, which is noted anyway
    EXPECT_THAT(types(), IsEmpty());
    EXPECT_THAT(windowSwitch, ElementsAre(ObservedKey::alt, ObservedKey::tab));
}

TEST_F(InteractionCaptureCollectorTest, KeepsNothingOfKeysThatTheDesktopItselfTook) {
    for (const ObservedKey key : {ObservedKey::down, ObservedKey::returnKey}) {
        tap->observer({.kind = ObservedInputKind::keyDown,
                       .time = clock.monotonic(),
                       .key = key,
                       .frontmost = RunningApplication{.processIdentifier = 42}});
    }
    EXPECT_THAT(types(), IsEmpty());
    EXPECT_THAT(pictures, IsEmpty());
}

TEST_F(InteractionCaptureCollectorTest, ShowsWhatReturnEndedThoughItsTurnComesLate) {
    camera.emplace();
    click();
    runPendingEvents();
    shown = u"filled in"_s;
    press(ObservedKey::returnKey);
    runPendingEvents();
    shown = u"closed"_s;
    camera->resolve();
    camera.reset();
    const SessionEvent action = events().back();
    EXPECT_EQ(value(action, u"kind"_s), JSONValue(u"press-return"_s));
    EXPECT_THAT(action.assetRefs, ElementsAre(u"filled in"_s));
    EXPECT_THAT(pictures, ElementsAre(u"pointer.click"_s, u"semantic.press-return"_s));
}

TEST_F(InteractionCaptureCollectorTest, TakesFewPicturesOfSomebodyWhoTypesForAnHour) {
    for (int line = 0; line < 1800; ++line) {
        press(ObservedKey::returnKey);
        clock.advance(2s);
    }
    EXPECT_EQ(events().size(), 1800u);
    EXPECT_GE(pictures.size(), 120u);
    EXPECT_LE(pictures.size(), 200u);
    press(ObservedKey::s, Qt::ControlModifier);
    EXPECT_THAT(events().back().assetRefs, ElementsAre(u"frame"_s));
}

TEST_F(InteractionCaptureCollectorTest, ShowsEachFieldOfManyFormsButFewCorrectionsOfAText) {
    const auto typeFor = [&](std::chrono::minutes time, ObservedKey next) {
        pictures.clear();
        for (const auto end = clock.monotonic() + time; clock.monotonic() < end; clock.advance(3s)) {
            tap->typedIn = {7};
            send({.kind = ObservedInputKind::keyDown, .key = next, .frontmostWindowID = 7});
            runPendingEvents();
        }
        return pictures.size();
    };
    EXPECT_EQ(typeFor(20min, ObservedKey::tab), 400u);
    EXPECT_LE(typeFor(60min, ObservedKey::left), 200u);
}

TEST_F(InteractionCaptureCollectorTest, TellsIntoWhichFolderFilesWerePasted) {
    pastedFolder = [before = clock.now()](const QString&, Date since) {
        return since >= before ? std::optional(u"/home/a/Done"_s) : std::nullopt;
    };
    const auto pasted = [&](std::size_t count) {
        waitUntil([&] { return events().size() == count; });
        const JSONValue::Object payload = events().back().payload;
        const JSONValue attributes = valueIn(payload, u"attributes"_s);
        return std::pair(valueIn(payload, u"kind"_s), valueIn(*attributes.object(), SemanticAction::newFolder));
    };
    const JSONValue folder(u"/home/a/Done"_s), nothing;
    press(ObservedKey::v, Qt::ControlModifier);
    EXPECT_EQ(pasted(1), std::pair(JSONValue(u"paste"_s), folder));
    underPointer->element = {u"menu item"_s, u"Paste"_s};
    click();
    EXPECT_EQ(pasted(3), std::pair(JSONValue(u"activate"_s), folder));
    underPointer->element = {};  // a menu that tells nothing
    click();
    EXPECT_EQ(pasted(5), std::pair(JSONValue(u"paste"_s), folder));
    underPointer->element = {u"icon"_s, u"Letter.pdf"_s};
    click();
    EXPECT_EQ(pasted(7), std::pair(JSONValue(u"activate"_s), nothing));
}

TEST_F(InteractionCaptureCollectorTest, RecordsAClickWithItsPicture) {
    clock.advance(2s);
    click();
    const auto recorded = events();
    ASSERT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s));
    const SessionEvent &pressed = recorded[0], &action = recorded[1];
    const JSONValue::Object point{
        {u"x"_s, 480}, {u"y"_s, 270}, {u"normalizedX"_s, 0.25}, {u"normalizedY"_s, 0.25}, {u"displayID"_s, 7}};
    EXPECT_EQ(pressed.offsetMs, 2000);
    EXPECT_EQ(pressed.contextRef, u"letter"_s);
    EXPECT_THAT(pressed.assetRefs, ElementsAre(u"frame"_s));
    EXPECT_EQ(value(pressed, u"point"_s), JSONValue(point));
    EXPECT_EQ(value(action, u"kind"_s), JSONValue(u"activate"_s));
    EXPECT_EQ(value(action, u"targetLocatorRefs"_s), JSONValue(JSONValue::Array{u"letter.title"_s}));
    EXPECT_EQ(value(action, u"attributes"_s),
              JSONValue(JSONValue::Object{{u"inputEventRef"_s, uuidText(pressed.id)}, {u"point"_s, point}}));
    EXPECT_THAT(pictures, ElementsAre(u"pointer.click"_s));
    EXPECT_EQ(observations.at(0).trigger, u"weak.pointer-click"_s);

    for (const int button : {ObservedInputEvent::middleButton, ObservedInputEvent::leftButton}) {
        send({.kind = ObservedInputKind::pointerDown, .buttonNumber = button, .clickCount = 1});
        EXPECT_EQ(value(events().back(), u"attributes"_s).member(SemanticAction::isMiddleClick) != nullptr,
                  button == ObservedInputEvent::middleButton);
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsWhichPictureIsTheFirstToShowWhatWasTyped) {
    const auto typing = [&] {
        std::vector<SessionEvent> found = events();
        std::erase_if(
            found, [](const SessionEvent& event) { return value(event, u"kind"_s) != JSONValue(u"keyboard-input"_s); });
        return found;
    };
    clock.advance(2s);
    tap->typedIn = {7, 8};
    shown = u"filled in"_s;
    press(ObservedKey::tab);
    EXPECT_THAT(typing(), IsEmpty()) << "no picture was taken";
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .frontmostWindowID = 7});
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .frontmostWindowID = 7});
    ASSERT_EQ(typing().size(), 1u);
    EXPECT_THAT(typing()[0].assetRefs, ElementsAre(u"filled in"_s));
    EXPECT_EQ(typing()[0].offsetMs, 1999) << "before the click";
    send({.kind = ObservedInputKind::keyDown, .key = ObservedKey::returnKey, .frontmostWindowID = 8});
    EXPECT_EQ(typing().size(), 2u);

    tap->typedIn = {7};
    send({.kind = ObservedInputKind::pointerUp, .frontmostWindowID = 7});
    EXPECT_EQ(typing().size(), 3u) << "nobody knows what was dropped, but something was typed";
}

TEST_F(InteractionCaptureCollectorTest, TellsWhatWasDoneToAFormByKeyboard) {
    const auto toldOf = [](const SessionEvent& event) {
        const JSONValue& attributes = value(event, u"attributes"_s);
        const JSONValue* const name = attributes.member(u"elementName"_s);
        return *value(event, u"kind"_s).string() + (name ? u' ' + *name->string() : QString());
    };
    const auto leaveField = [&](std::optional<ClickedElement> field) {
        withKeyboard->field = std::move(field);
        tap->typedIn = {7};
        clock.advance(1s);
        send({.kind = ObservedInputKind::keyDown, .key = ObservedKey::tab, .frontmostWindowID = 7});
        runPendingEvents();
    };
    leaveField(ClickedElement{u"entry"_s, u"Name"_s});
    test.latestWindow = 7;
    withKeyboard->choose({clock.monotonic() + 500ms, 7, {{u"combo box"_s, u"Fee"_s}, {u"menu item"_s, u"Guest"_s}}});
    leaveField(std::nullopt);
    leaveField(ClickedElement{u"push button"_s, u"Save"_s});

    std::vector<SessionEvent> recorded = events();
    std::ranges::stable_sort(recorded, {}, &SessionEvent::offsetMs);
    std::vector<QString> told;
    for (const SessionEvent& event : recorded) told.push_back(toldOf(event));
    EXPECT_THAT(told, ElementsAre(u"keyboard-input Name"_s, u"navigation"_s, u"activate Fee"_s, u"activate Guest"_s,
                                  u"navigation"_s, u"activate Save"_s, u"navigation"_s));
    EXPECT_EQ(recorded[2].contextRef, u"letter"_s);
}

TEST_F(InteractionCaptureCollectorTest, TellsWhereItWasPastedOrDropped) {
    const auto told = [&](const QString& key) {
        return valueIn(*value(events().back(), u"attributes"_s).object(), key);
    };
    withKeyboard->field = ClickedElement{u"table cell"_s, u"E7"_s};
    press(ObservedKey::v, Qt::ControlModifier);
    EXPECT_EQ(told(SemanticAction::elementName), JSONValue(u"E7"_s));
    for (const ClickedElement& target : {ClickedElement(), ClickedElement{u"frame"_s, u"Paid"_s}}) {
        underPointer->element = {u"icon"_s, u"Moved.pdf"_s};
        click();
        runPendingEvents();
        underPointer->element = target;
        send({.kind = ObservedInputKind::pointerUp, .hasCarried = true});
        waitUntil([&] { return value(events().back(), u"kind"_s) == JSONValue(SemanticAction::drag); });
        EXPECT_EQ(told(SemanticAction::dropName), JSONValue(u"/home/a/Done"_s)) << "where it lies now";
    }
}

TEST_F(InteractionCaptureCollectorTest, ShowsWhatWasTypedBeforeAKeyThatLeadsOn) {
    for (const ObservedKey key : {ObservedKey::tab, ObservedKey::escape, ObservedKey::down}) {
        const std::size_t before = events().size();
        pictures.clear();
        tap->typedIn = {7};
        for (int repeats = 0; repeats < 3; ++repeats) {  // it is held down
            send({.kind = ObservedInputKind::keyDown, .key = key, .frontmostWindowID = 7});
        }
        const auto recorded = events();
        ASSERT_EQ(recorded.size(), before + 4);
        EXPECT_EQ(value(recorded[before], u"kind"_s), JSONValue(u"keyboard-input"_s)) << "in the order of the keys";
        EXPECT_THAT(recorded[before].assetRefs, ElementsAre(u"frame"_s));
        EXPECT_THAT(pictures, testing::SizeIs(1));
    }
}

TEST_F(InteractionCaptureCollectorTest, ShowsWhatArrowKeysChoseThoughAClickClearsIt) {
    shown = u"chosen"_s;
    press(ObservedKey::down);
    press(ObservedKey::other, Qt::ControlModifier);
    for (const QString& picture : {u"chosen"_s, u"frame"_s}) {
        click();
        EXPECT_THAT(events().back().assetRefs, ElementsAre(picture));
    }
}

TEST_F(InteractionCaptureCollectorTest, TakesInWhatHappenedBeforeTheEndAndNothingLater) {
    press(ObservedKey::escape);
    collector.seal();
    clock.advance(42ms);
    press(ObservedKey::returnKey);
    runAsync(collector.stop());
    ASSERT_THAT(types(), ElementsAre(u"semantic.action"_s));
    EXPECT_EQ(value(events()[0], u"kind"_s), JSONValue(u"dismiss-or-cancel"_s));
    EXPECT_THAT(pictures, IsEmpty());
}

TEST_F(InteractionCaptureCollectorTest, TellsWhatWasDraggedWhere) {
    underPointer->element = {u"icon"_s, u"Scan.pdf"_s};
    click();
    runPendingEvents();
    lookAt(u"folder"_s);
    test.latestWindow = 8;
    underPointer->element = {u"icon"_s, u"Invoices"_s};
    send({.kind = ObservedInputKind::pointerUp, .hasCarried = true, .windowID = 8});
    const auto recorded = events();
    ASSERT_EQ(recorded.size(), 3u);
    EXPECT_EQ(value(recorded[2], u"kind"_s), JSONValue(u"drag"_s));
    EXPECT_EQ(recorded[2].contextRef, u"letter"_s) << "where it began";
    const JSONValue& attributes = value(recorded[2], u"attributes"_s);
    EXPECT_EQ(*attributes.member(u"inputEventRef"_s), JSONValue(uuidText(recorded[0].id)));
    EXPECT_EQ(*attributes.member(u"elementName"_s), JSONValue(u"Scan.pdf"_s));
    EXPECT_EQ(*attributes.member(u"dropName"_s), JSONValue(u"Invoices"_s));
    EXPECT_EQ(*attributes.member(u"dropWindow"_s), JSONValue(u"folder window"_s));
    send({.kind = ObservedInputKind::pointerUp});
    EXPECT_EQ(events().size(), 3u) << "its press was nobody's business";

    const auto attributesOfDrag = [&] {  // which may have to look at the disk
        waitUntil([&] { return value(events().back(), u"kind"_s) == JSONValue(SemanticAction::drag); });
        return value(events().back(), u"attributes"_s);
    };
    for (const auto& folder : {std::optional(u"Paid"_s), std::optional<QString>()}) {
        underPointer->element = {u"icon"_s, u"Scan.pdf"_s};
        click();
        runPendingEvents();
        underPointer->element = {ClickedElement::window.toString(), folder};
        send({.kind = ObservedInputKind::pointerUp, .hasCarried = true, .windowID = 8});
        const JSONValue drop = attributesOfDrag();
        const JSONValue* const told = drop.member(u"dropWindow"_s);
        EXPECT_EQ(told ? std::optional(*told->string()) : std::nullopt, folder)
            << "it has opened there, and the last look is older";
        EXPECT_EQ(drop.member(u"dropRole"_s), nullptr);
    }

    click();
    send({.kind = ObservedInputKind::pointerUp, .hasCarried = true});
    EXPECT_EQ(attributesOfDrag().member(u"dropName"_s), nullptr) << "it was only moved about";

    click();
    press(ObservedKey::escape);
    send({.kind = ObservedInputKind::pointerUp});
    EXPECT_EQ(value(events().back(), u"kind"_s), JSONValue(u"dismiss-or-cancel"_s)) << "it was called off";
}

TEST_F(InteractionCaptureCollectorTest, TellsThatAPressHasOnlyMovedItsWindow) {
    underPointer->element = {u"push button"_s, u"Save"_s};
    click();
    send({.kind = ObservedInputKind::windowMoved});
    send({.kind = ObservedInputKind::pointerUp});
    const auto recorded = events();
    ASSERT_EQ(recorded.size(), 3u);
    EXPECT_EQ(value(recorded[2], u"kind"_s), JSONValue(SemanticAction::moveWindow));
    EXPECT_EQ(*value(recorded[2], u"attributes"_s).member(u"inputEventRef"_s), JSONValue(uuidText(recorded[0].id)));

    underPointer->element = {.role = ClickedElement::titleBar.toString()};
    click();
    send({.kind = ObservedInputKind::pointerUp});
    EXPECT_EQ(value(events().back(), u"kind"_s), JSONValue(SemanticAction::activate)) << "nothing can be dragged there";
}

TEST_F(InteractionCaptureCollectorTest, TellsThatATextWasMarkedAndNotDragged) {
    const struct {
        QString role;
        bool isMarked, hasCarried;
        QString kind;
    } cases[] = {
        {u"paragraph"_s, false, false, SemanticAction::selectText},
        {u"paragraph"_s, false, true, SemanticAction::drag},  // it was marked before, and is moved
        {u"password text"_s, false, false, SemanticAction::selectText},
        {u"section"_s, true, false, SemanticAction::selectText},
        {u"section"_s, false, false, SemanticAction::drag},
        {u"section"_s, false, true, SemanticAction::drag},
        {u"table cell"_s, true, false, SemanticAction::drag},
    };
    for (const auto& [role, isMarked, hasCarried, kind] : cases) {
        SCOPED_TRACE(qPrintable(role));
        underPointer->element = {role, std::nullopt};
        click();
        clock.advance(1ms);
        if (isMarked) tap->marked = clock.monotonic();
        send({.kind = ObservedInputKind::pointerUp, .hasCarried = hasCarried});
        clock.advance(1s);
        const SessionEvent action = events().back();
        EXPECT_EQ(value(action, u"kind"_s), JSONValue(kind));
        const JSONValue& attributes = value(action, u"attributes"_s);
        EXPECT_EQ(*attributes.member(SemanticAction::elementRole), JSONValue(role));
        EXPECT_EQ(attributes.member(SemanticAction::dropRole) != nullptr, hasCarried);
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsThatCellsOfASheetWereMarkedAndNotDragged) {
    const auto kindOf = [&](const ClickedElement& begin, const QString& program, bool hasCarried = false) {
        const RunningApplication target{.processIdentifier = 42, .bundleIdentifier = program};
        underPointer->element = begin;
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .target = target});
        clock.advance(1ms);
        tap->marked = clock.monotonic();
        underPointer->element = {u"table cell"_s, u"F7"_s};
        send({.kind = ObservedInputKind::pointerUp, .hasCarried = hasCarried, .target = target});
        clock.advance(1s);
        const SessionEvent action = events().back();
        const JSONValue* const last = value(action, u"attributes"_s).member(SemanticAction::dropName);
        return *value(action, u"kind"_s).string() + (last ? u" to "_s + *last->string() : QString());
    };
    const ClickedElement cell{u"table cell"_s, u"F5"_s};
    EXPECT_EQ(kindOf(cell, u"sheets"_s), u"select-cells to F7"_s);
    EXPECT_EQ(kindOf(cell, u"sheets"_s, true), u"drag to F7"_s) << "they were marked before, and are moved";
    EXPECT_EQ(kindOf({.role = cell.role, .name = cell.name, .isAtCorner = true}, u"sheets"_s), u"drag to F7"_s)
        << "that may have filled them";
    EXPECT_EQ(kindOf({u"column header"_s, u"F"_s}, u"sheets"_s), u"drag to F7"_s);
    EXPECT_EQ(kindOf(cell, u"letters"_s), u"select-text"_s) << "in a table of a text or page";
    EXPECT_EQ(kindOf({u"image"_s, std::nullopt}, u"shapes"_s), u"drag"_s) << "a shape was drawn";
    EXPECT_EQ(kindOf({u"paragraph"_s, std::nullopt}, u"shapes"_s), u"select-text"_s);
    EXPECT_EQ(kindOf({u"page"_s, std::nullopt}, u"pages"_s), u"select-text"_s) << "nothing can be drawn there";
}

TEST_F(InteractionCaptureCollectorTest, TellsOntoWhatSomethingWasDraggedOnlyIfItWasMoved) {
    const RunningApplication files{.processIdentifier = 42, .bundleIdentifier = u"files"_s, .isFileManager = true},
        browser{.processIdentifier = 42, .bundleIdentifier = u"browser"_s},
        player{.processIdentifier = 42, .bundleIdentifier = u"player"_s};
    const struct {
        RunningApplication program;
        ClickedElement begin;
        bool hasCarried;
        QString told;
    } cases[] = {
        {files, {u"list item"_s, u"d.txt"_s}, true, u"drag d.txt to c.txt"_s},
        {files, {u"list item"_s, u"d.txt"_s}, false, u"select-files"_s},
        {files, {u"scroll pane"_s, std::nullopt}, false, u"select-files"_s},
        {files, {u"table"_s, std::nullopt}, false, u"select-files"_s},
        {files, {u"layered pane"_s, u"Icon View"_s}, false, u"select-files"_s},
        {files, {u"column header"_s, u"Size"_s}, false, u"drag Size"_s},
        {player, {u"list item"_s, u"Song"_s}, true, u"drag Song to c.txt"_s},
        {player, {u"slider"_s, u"Volume"_s}, false, u"drag Volume"_s},
        {browser, {u"list item"_s, u"Card"_s}, false, u"drag Card to c.txt"_s},
        {browser, {u"section"_s, std::nullopt}, false, u"drag"_s},
    };
    for (const auto& [program, begin, hasCarried, told] : cases) {
        underPointer->element = begin;
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .target = program});
        clock.advance(1ms);
        underPointer->element = {u"list item"_s, u"c.txt"_s};
        send({.kind = ObservedInputKind::pointerUp, .hasCarried = hasCarried, .target = program});
        clock.advance(1s);
        const SessionEvent action = events().back();
        const auto nameIn = [&](const QString& before, const QString& key) {
            const JSONValue* const name = value(action, u"attributes"_s).member(key);
            return name ? before + *name->string() : QString();
        };
        EXPECT_EQ(*value(action, u"kind"_s).string() + nameIn(u" "_s, SemanticAction::elementName) +
                      nameIn(u" to "_s, SemanticAction::dropName),
                  told);
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsOnWhatTheMenuWasOpenedFromWhichSomethingWasChosen) {
    constexpr quint32 files = 1, menu = 2, menuInMenu = 3;
    const auto open = [&](const ClickedElement& owner) {
        underPointer->element = owner;
        sendTo(tap->menuObserver, {.kind = ObservedInputKind::pointerDown, .topLevelID = files});
        runPendingEvents();
        underPointer->element = {u"menu item"_s, u"Rename…"_s};
    };
    const auto ownerOfClicked = [&](quint32 topLevel) {
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .topLevelID = topLevel});
        return valueIn(*value(events().back(), u"attributes"_s).object(), u"menuOwnerName"_s);
    };
    const ClickedElement scan{u"icon"_s, u"Scan.pdf"_s};
    open(scan);
    EXPECT_THAT(types(), IsEmpty()) << "nothing was done yet";
    EXPECT_EQ(ownerOfClicked(menu), JSONValue(u"Scan.pdf"_s));
    EXPECT_EQ(ownerOfClicked(menuInMenu), JSONValue(u"Scan.pdf"_s));
    EXPECT_EQ(ownerOfClicked(menuInMenu), JSONValue()) << "that was another menu";
    open(scan);
    EXPECT_EQ(ownerOfClicked(files), JSONValue()) << "the menu bar of the window";
    open(scan);
    const std::size_t before = events().size();
    press(ObservedKey::escape);
    EXPECT_EQ(events().size(), before) << "nothing was done with it";
    EXPECT_EQ(ownerOfClicked(menu), JSONValue());
    open({u"menu item"_s, u"Send to"_s});
    EXPECT_EQ(ownerOfClicked(menu), JSONValue());
    open({u"table cell"_s, std::nullopt});
    EXPECT_EQ(ownerOfClicked(menu), JSONValue());
    EXPECT_EQ(valueIn(*value(events().back(), u"attributes"_s).object(), u"menuOwnerRole"_s),
              JSONValue(u"table cell"_s));
    open(scan);
    underPointer->element = {u"push button"_s, u"Save"_s};
    EXPECT_EQ(ownerOfClicked(menu), JSONValue());

    send({.kind = ObservedInputKind::pointerDown, .modifiers = Qt::ControlModifier, .clickCount = 1});
    open(scan);
    EXPECT_EQ(ownerOfClicked(menu), JSONValue()) << "it was one of several";
    press(ObservedKey::a);
    open(scan);
    EXPECT_EQ(ownerOfClicked(menu), JSONValue()) << "all were selected";
    open(scan);
    EXPECT_EQ(ownerOfClicked(menu), JSONValue(u"Scan.pdf"_s));
}

TEST_F(InteractionCaptureCollectorTest, TellsNothingOfAClickThatOnlyClosesAMenu) {
    const auto clickBesideMenu = [&](const QString& role) {
        underPointer->element = {.role = role, .name = u"Save"_s};
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .isBesideMenu = true});
        return types();
    };
    EXPECT_THAT(clickBesideMenu(u"push button"_s), IsEmpty());
    EXPECT_THAT(clickBesideMenu(u"menu"_s), ElementsAre(u"input.click"_s, u"semantic.action"_s))
        << "the menu bar has opened another one";

    underPointer->element = {.role = u"push button"_s, .name = u"Save"_s, .isBesideMenu = true};
    const std::size_t before = events().size();
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 1});
    EXPECT_EQ(events().size(), before) << "the menu was drawn in its window";
}

TEST_F(InteractionCaptureCollectorTest, TellsWhenEscapeHasClosedAMenu) {
    for (const bool closesMenu : {true, false}) {
        send({.kind = ObservedInputKind::keyDown, .key = ObservedKey::escape, .closesOpenedMenu = closesMenu});
        const bool isTold = value(events().back(), u"attributes"_s).member(SemanticAction::closesMenu);
        EXPECT_EQ(isTold, closesMenu);
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsWhichWindowAClickHasClosed) {
    test.closedWindow = 1;
    lookAt(u"letter"_s);
    test.latestWindow = 2;  // where the user was before
    for (const quint32 window : {1, 2}) {
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .windowID = window});
        const SessionEvent action = events().back();
        EXPECT_EQ(action.contextRef, u"letter"_s);
        const bool isTold = value(action, u"attributes"_s).member(SemanticAction::closesWindow);
        EXPECT_EQ(isTold, window == test.closedWindow);
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsWhatWasClickedAndNotWhatTheClickOpened) {
    camera.emplace();
    underPointer->element = {u"push button"_s, u"Save draft"_s};
    click();
    runPendingEvents();
    underPointer->element = {u"alert"_s, u"Saved"_s};
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 2});
    camera->resolve();
    camera.reset();
    underPointer->element = {};
    click();
    runPendingEvents();
    const std::optional passwords = RunningApplication{.processIdentifier = 7, .bundleIdentifier = u"KeePassXC"_s};
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .target = passwords});
    underPointer->element = {u"push button"_s, u"Send"_s};
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 2});

    std::vector<std::optional<JSONValue>> names;
    for (const SessionEvent& event : events()) {
        if (event.type != u"semantic.action") continue;
        const JSONValue* const name = value(event, u"attributes"_s).member(u"elementName"_s);
        names.push_back(name ? std::optional(*name) : std::nullopt);
    }
    const JSONValue saved(u"Save draft"_s), sent(u"Send"_s);
    EXPECT_EQ(names, (std::vector<std::optional<JSONValue>>{saved, saved, std::nullopt, sent}))
        << "the first press of the last one was nobody's business";
}

TEST_F(InteractionCaptureCollectorTest, TakesNoChoiceInAMenuForTheSecondHalfOfADoubleClick) {
    underPointer->element = {u"push button"_s, u"More"_s};
    click();
    underPointer->element = {u"menu item"_s, u"Rename"_s};
    underPointer->isListOpen = true;
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 2});
    const SessionEvent action = events().back();
    const JSONValue& attributes = value(action, u"attributes"_s);
    EXPECT_EQ(*attributes.member(SemanticAction::elementName), JSONValue(u"Rename"_s));
    EXPECT_EQ(attributes.member(SemanticAction::clickCount), nullptr);
}

TEST_F(InteractionCaptureCollectorTest, TellsWhenAClickOnAPartThatOnlyHoldsOthersHasChangedTheView) {
    const auto hasChangedView = [&](const QString& role, bool goesOn = false) {
        underPointer->element = {role, std::nullopt};
        click();
        clock.advance(500ms);
        runPendingEvents();
        change = u"mail"_s;  // it takes a moment to load
        if (goesOn) press(ObservedKey::escape);
        clock.advance(2s);
        change.reset();
        const auto recorded = events();
        const SessionEvent& action = recorded.at(recorded.size() - (goesOn ? 2 : 1));
        const bool isChanged = value(action, u"attributes"_s).member(SemanticAction::changesView);
        EXPECT_THAT(action.assetRefs, ElementsAre(isChanged ? u"mail"_s : u"frame"_s));
        return isChanged;
    };
    EXPECT_TRUE(hasChangedView(u"section"_s));
    EXPECT_FALSE(hasChangedView(u"entry"_s)) << "the cursor has come there";
    EXPECT_FALSE(hasChangedView(u"section"_s, true)) << "the key may have done it";
}

TEST_F(InteractionCaptureCollectorTest, RemembersWhereAnActionWasThoughPicturesAreSlow) {
    camera.emplace();
    click();
    press(ObservedKey::c, Qt::ControlModifier);
    press(ObservedKey::escape);
    runPendingEvents();
    lookAt(u"table"_s);
    camera->resolve();
    camera.reset();
    ASSERT_THAT(types(),
                ElementsAre(u"input.click"_s, u"semantic.action"_s, u"semantic.action"_s, u"semantic.action"_s));
    for (const SessionEvent& event : events()) EXPECT_EQ(event.contextRef, u"letter"_s);
    EXPECT_EQ(value(events()[2], u"kind"_s), JSONValue(u"copy"_s));
    EXPECT_EQ(value(events()[3], u"kind"_s), JSONValue(u"dismiss-or-cancel"_s));
    EXPECT_THAT(pictures, ElementsAre(u"pointer.click"_s, u"semantic.copy"_s));
}

TEST_F(InteractionCaptureCollectorTest, RemembersWhatAWindowShowedThatWasLookedAtOnlyForTheClick) {
    test.acts["application.lookAt"] = [this]() -> Async<> {
        test.latestWindow = 7;
        co_return;
    };
    camera.emplace();
    send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .windowID = 7});
    runPendingEvents();
    lookAt(u"folder"_s);  // that the click has opened there
    camera->resolve();
    camera.reset();
    ASSERT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s));
    for (const SessionEvent& event : events()) EXPECT_EQ(event.contextRef, u"letter"_s);
}

TEST_F(InteractionCaptureCollectorTest, LooksAtAProgramThatAClickBringsToTheFront) {
    test.acts["application.lookNow"] = [this]() -> Async<> {
        lookAt(u"table"_s, 43);
        co_return;
    };
    send({.kind = ObservedInputKind::pointerDown, .target = RunningApplication{.processIdentifier = 43}});
    clock.advance(1s);
    ASSERT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s));
    for (const SessionEvent& event : events()) EXPECT_EQ(event.contextRef, u"table"_s);
}

TEST_F(InteractionCaptureCollectorTest, LeavesOutWhatThePanelShowsOfThisApplicationAndNothingElse) {
    using namespace SelfCaptureExclusion;
    clock.advance(24h);  // the other tests have their times before
    const auto clickPanel = [this] {
        send({.kind = ObservedInputKind::pointerDown, .target = RunningApplication{.processIdentifier = 43}});
        clock.advance(100ms);
    };
    tap->typedIn = {7};
    test.latestWindow = 7;
    send({.kind = ObservedInputKind::pointerDown,
          .target = RunningApplication{.processIdentifier = 43},
          .windowID = panel,
          .frontmostWindowID = 7});
    clock.advance(100ms);
    panelUseHasBegun(clock.monotonic());
    clock.advance(5s);
    click();
    press(ObservedKey::escape);
    panelUseHasEnded(clock.monotonic());
    clock.advance(1s);
    ASSERT_THAT(types(), ElementsAre(u"semantic.action"_s));
    EXPECT_EQ(value(events()[0], u"kind"_s), JSONValue(u"keyboard-input"_s)) << "typed right before, elsewhere";
    EXPECT_EQ(events()[0].contextRef, u"letter"_s);
    EXPECT_THAT(test.calls, testing::Not(testing::Contains("application.lookAt"))) << "the panel leaves no trace";

    click();
    EXPECT_THAT(types(), ElementsAre(u"semantic.action"_s, u"input.click"_s, u"semantic.action"_s));
    clickPanel();
    clock.advance(1s);
    EXPECT_THAT(types(), testing::Contains(u"input.click"_s).Times(2));
}

TEST_F(InteractionCaptureCollectorTest, TellsTheWindowsOfOneProgramApart) {
    test.latestWindow = 1;
    test.acts["application.lookAt"] = [this]() -> Async<> {
        test.latestWindow = 2;
        lookAt(u"table"_s);
        co_return;
    };
    send({.kind = ObservedInputKind::pointerDown, .windowID = 1});
    send({.kind = ObservedInputKind::pointerDown, .windowID = 2});
    std::vector<std::optional<QString>> places;
    for (const SessionEvent& event : events()) places.push_back(event.contextRef);
    EXPECT_THAT(places, ElementsAre(u"letter"_s, u"letter"_s, u"table"_s, u"table"_s));
}

TEST_F(InteractionCaptureCollectorTest, ReportsAnActionInAnUnknownPlace) {
    test.snapshots.clear();
    press(ObservedKey::z, Qt::ControlModifier);
    ASSERT_THAT(types(), ElementsAre(u"semantic.action"_s, u"evidence.gap"_s));
    EXPECT_EQ(events()[0].contextRef, std::nullopt);
    EXPECT_EQ(value(events()[1], u"affectedEventRefs"_s), JSONValue(JSONValue::Array{uuidText(events()[0].id)}));
    EXPECT_THAT(pictures, IsEmpty());
}

TEST_F(InteractionCaptureCollectorTest, DoesNotMistakeALaterProgramForTheOneThatWasClicked) {
    click();
    lookAt(u"table"_s, 43);
    EXPECT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s, u"evidence.gap"_s));
    EXPECT_EQ(events()[0].contextRef, std::nullopt);
}

TEST_F(InteractionCaptureCollectorTest, JoinsScrollingUntilAPause) {
    for (int i = 0; i < 10; ++i) {
        if (i > 0) clock.advance(100ms);
        scroll();
        runPendingEvents();
    }
    clock.advance(749ms);
    EXPECT_THAT(types(), IsEmpty());
    clock.advance(1ms);
    ASSERT_THAT(types(), ElementsAre(u"input.scroll"_s));
    EXPECT_EQ(events()[0].durationMs, 900);
    EXPECT_EQ(value(events()[0], u"deltaY"_s), JSONValue(-10));
    EXPECT_EQ(value(events()[0], u"sampleCount"_s), JSONValue(10));
    EXPECT_EQ(underPointer->timesForgotten, 10) << "after each, something else may lie under the pointer";
}

TEST_F(InteractionCaptureCollectorTest, KnowsAPauseInScrollingThoughPicturesAreSlow) {
    camera.emplace();
    click();
    scroll();
    clock.advance(800ms);
    scroll();
    camera->resolve();
    EXPECT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s, u"input.scroll"_s));
}

TEST_F(InteractionCaptureCollectorTest, EndsScrollingWithOtherInputInAnotherPlaceAndAtTheEnd) {
    scroll();
    press(ObservedKey::c);
    press(ObservedKey::tab);
    EXPECT_THAT(types(), ElementsAre(u"input.scroll"_s, u"semantic.action"_s));
    scroll();
    runPendingEvents();
    lookAt(u"table"_s);
    scroll();
    EXPECT_EQ(events().size(), 3u);
    EXPECT_TRUE(underPointer->isWatched);
    runAsync(collector.stop());
    EXPECT_FALSE(underPointer->isWatched);
    ASSERT_EQ(events().size(), 4u);
    EXPECT_EQ(events()[2].contextRef, u"letter"_s);
    EXPECT_EQ(events()[3].contextRef, u"table"_s);
}

TEST_F(InteractionCaptureCollectorTest, TellsShortcutsOnlyWhereTheyMeanThat) {
    const QString files = u"files"_s;
    const std::tuple<QString, ObservedKey, Qt::KeyboardModifiers, QString> cases[] = {
        {u"letters"_s, ObservedKey::returnKey, Qt::ControlModifier, u"press-shortcut"_s},  // begins a new page
        {u"mail"_s, ObservedKey::returnKey, Qt::ControlModifier, u"submit-or-send"_s},
        {u"letters"_s, ObservedKey::b, Qt::ControlModifier, u"bold"_s},
        {u"mail"_s, ObservedKey::b, Qt::ControlModifier, u"press-shortcut"_s},
        {u"sheets"_s, ObservedKey::d, Qt::ControlModifier, u"fill-down"_s},
        {u"letters"_s, ObservedKey::d, Qt::ControlModifier, u"press-shortcut"_s},  // underlines twice
        {u"letters"_s, ObservedKey::a, Qt::ControlModifier, u"select-all"_s},
        {files, ObservedKey::a, Qt::ControlModifier, u"select-all"_s},
        {u"mail"_s, ObservedKey::a, Qt::ControlModifier, u"press-shortcut"_s},
        {u"letters"_s, ObservedKey::c, Qt::ControlModifier, u"copy"_s},
        {u"letters"_s, ObservedKey::c, Qt::ControlModifier | Qt::ShiftModifier, u"press-shortcut"_s},
        {u"mail"_s, ObservedKey::c, Qt::ControlModifier | Qt::ShiftModifier, u"copy"_s},
        {files, ObservedKey::f2, Qt::NoModifier, u"rename"_s},
        {u"letters"_s, ObservedKey::f2, Qt::NoModifier, u"press-shortcut"_s},
        {files, ObservedKey::deleteKey, Qt::NoModifier, u"press-delete"_s},
        {files, ObservedKey::s, Qt::ControlModifier, u"press-shortcut"_s},
        {u"letters"_s, ObservedKey::deleteKey, Qt::NoModifier, {}},
        {u"mail"_s, ObservedKey::deleteKey, Qt::NoModifier, {}},
    };
    for (const auto& [program, key, modifiers, kind] : cases) {
        SCOPED_TRACE(qPrintable(program + u' ' + kind));
        const std::size_t before = events().size();
        send({.kind = ObservedInputKind::keyDown,
              .modifiers = modifiers,
              .key = key,
              .keyName = modifiers || key == ObservedKey::f2 ? u"K"_s : QString(),
              .target = RunningApplication{
                  .processIdentifier = 42, .bundleIdentifier = program, .isFileManager = program == files}});
        ASSERT_EQ(events().size(), before + (kind.isEmpty() ? 0 : 1));
        if (!kind.isEmpty()) EXPECT_EQ(value(events().back(), u"kind"_s), JSONValue(kind));
    }
}

TEST_F(InteractionCaptureCollectorTest, TellsTheKeyThatDeletesARowButNotOneThatDeletesALetter) {
    const auto pressDelete = [&](const QString& program) {
        const std::size_t before = events().size();
        send({.kind = ObservedInputKind::keyDown,
              .key = ObservedKey::deleteKey,
              .target = RunningApplication{.processIdentifier = 42, .bundleIdentifier = program}});
        return events().size() > before;
    };
    EXPECT_FALSE(pressDelete(u"mail"_s));
    withKeyboard->isInListNow = true;
    EXPECT_TRUE(pressDelete(u"mail"_s));
    EXPECT_FALSE(pressDelete(u"sheets"_s));
}

TEST_F(InteractionCaptureCollectorTest, CallsAllOtherShortcutsByTheirKeys) {
    const std::tuple<QString, Qt::KeyboardModifiers, QString> cases[] = {
        {u"P"_s, Qt::ControlModifier, u"Ctrl+P"_s},
        {u"T"_s, Qt::ControlModifier | Qt::ShiftModifier, u"Ctrl+Shift+T"_s},
        {u"F5"_s, Qt::NoModifier, u"F5"_s},
        {u"F4"_s, Qt::AltModifier, u"Alt+F4"_s},
        {u"Space"_s, Qt::ControlModifier, {}},  // another input method
        {u"Space"_s, Qt::MetaModifier, {}},
    };
    for (const auto& [key, modifiers, keys] : cases) {
        const std::size_t before = events().size();
        send({.kind = ObservedInputKind::keyDown, .modifiers = modifiers, .key = ObservedKey::other, .keyName = key});
        ASSERT_EQ(events().size(), before + (keys.isEmpty() ? 0 : 1)) << qPrintable(key);
        if (keys.isEmpty()) continue;
        EXPECT_EQ(value(events().back(), u"kind"_s), u"press-shortcut"_s);
        EXPECT_EQ(value(events().back(), u"attributes"_s).member(u"elementName"_s)->string()->toStdString(),
                  keys.toStdString());
    }
    EXPECT_THAT(pictures, IsEmpty()) << "the next one shows what they did";
    EXPECT_EQ(RuleBasedLiveContextSentinel::decide(observations.back()).eventClass, SentinelEventClass::background);
}

/// Who writes a text moves and deletes by whole words all the time.
TEST_F(InteractionCaptureCollectorTest, TellsWhatControlAndAnArrowDidUnlessTheyMovedInAText) {
    const auto press = [this](ObservedKey key, const QString& name, const QString& program, quint32 window = 1) {
        const std::size_t before = events().size();
        send({.kind = ObservedInputKind::keyDown,
              .modifiers = Qt::ControlModifier,
              .key = key,
              .keyName = name,
              .target = RunningApplication{.processIdentifier = 42, .bundleIdentifier = program},
              .frontmostWindowID = window});
        return events().size() == before ? QString() : *value(events().back(), u"kind"_s).string();
    };
    const auto clickOn = [this](const QString& role) {
        underPointer->element = {.role = role};
        send({.kind = ObservedInputKind::pointerDown, .clickCount = 1, .frontmostWindowID = 1});
        clock.advance(5s);
        runPendingEvents();
    };
    EXPECT_EQ(press(ObservedKey::right, u"→"_s, u"letters"_s), u"navigation");
    clickOn(u"icon"_s);
    EXPECT_EQ(press(ObservedKey::right, u"→"_s, u"pages"_s), u"press-shortcut");
    EXPECT_EQ(press(ObservedKey::deleteKey, u"Delete"_s, u"pages"_s), u"press-shortcut");
    clock.advance(1s);
    tap->typed = clock.monotonic();
    constexpr quint32 dialog = 2;
    EXPECT_EQ(press(ObservedKey::right, u"→"_s, u"pages"_s, dialog), u"navigation");
    EXPECT_EQ(press(ObservedKey::right, u"→"_s, u"pages"_s), u"press-shortcut");
    clickOn(u"text"_s);
    EXPECT_EQ(press(ObservedKey::right, u"→"_s, u"pages"_s), u"navigation");
    EXPECT_EQ(press(ObservedKey::other, u"Backspace"_s, u"pages"_s), QString());
    EXPECT_EQ(press(ObservedKey::pageDown, u"Page Down"_s, u"pages"_s), u"press-shortcut") << "another sheet or tab";
}

TEST_F(InteractionCaptureCollectorTest, DoesNotNoticePasswordManagers) {
    const RunningApplication passwords{.executable = u"keepassxc"_s}, editor{.executable = u"gedit"_s};
    send({.kind = ObservedInputKind::pointerDown, .target = passwords, .frontmost = editor});
    send({.kind = ObservedInputKind::pointerDown, .target = editor, .frontmost = passwords});
    EXPECT_THAT(types(), IsEmpty());
}

/// The screen, the windows and the clipboard are followed a moment later than keyboard and pointer.
class EarlyInputTest : public InteractionCaptureCollectorTest {
  protected:
    EarlyInputTest() {
        runAsync(early.start(context));
        test.snapshots.clear();
        test.acts["application.lookAt"] = test.acts["application.lookNow"] = [this]() -> Async<> {
            lookAt(u"letter"_s);
            co_return;
        };
        click();
        clock.advance(100ms);
        press(ObservedKey::c, Qt::ControlModifier);
        clock.advance(500ms);
        EXPECT_THAT(types(), IsEmpty());
        EXPECT_THAT(pictures, IsEmpty());
    }

    InteractionCaptureCollector early{clock, tap, surroundings()};
};

TEST_F(EarlyInputTest, IsToldInItsPlaceWithTheFirstPictures) {
    early.noteAllStarted();
    const auto recorded = events();
    ASSERT_THAT(types(), ElementsAre(u"input.click"_s, u"semantic.action"_s, u"semantic.action"_s));
    EXPECT_EQ(recorded[1].offsetMs, 0);
    EXPECT_EQ(recorded[2].offsetMs, 100);
    for (const SessionEvent& event : recorded) {
        EXPECT_THAT(event.assetRefs, ElementsAre(u"frame"_s));
        EXPECT_EQ(event.contextRef, u"letter"_s);
    }
}

TEST_F(EarlyInputTest, IsForgottenWhenTheRecordingDoesNotBegin) {
    early.seal();
    runAsync(early.stop());
    EXPECT_THAT(types(), IsEmpty());
    EXPECT_THAT(pictures, IsEmpty());
}

TEST_F(InteractionCaptureCollectorTest, SaysWhenItIsRefused) {
    tap->refuses = true;
    EXPECT_THROW(runAsync(collector.start(context)), CaptureSessionError);
    runAsync(collector.stop());
}

}  // namespace
