#include "App/Setup/GlobalShortcutSetup.h"
#include "Support/QmlWindow.h"
#include "Support/TemporaryFolder.h"

namespace {

constexpr quint32 keyQ = 24;
constexpr quint32 keyK = 45;
constexpr quint32 keyS = 39;
constexpr quint32 keyControl = 37;
constexpr quint32 keyEscape = 9;
constexpr quint32 keyDelete = 119;

/// Counts the shortcuts that are in force.
class Registrar final : public GlobalShortcutRegistrar {
  public:
    std::unique_ptr<GlobalShortcutRegistration> registerShortcut(const AppShortcut& shortcut,
                                                                 std::function<void()>) override {
        if (shortcut.keyLabel == u"S") throw GlobalShortcutError::usedByAllPrograms(shortcut.displayText());
        return std::make_unique<Registration>(live);
    }
    int live = 0;

  private:
    struct Registration final : GlobalShortcutRegistration {
        explicit Registration(int& live) : live(live) { ++live; }
        ~Registration() override { --live; }
        int& live;
    };
};

class ShortcutRecorderTest : public testing::Test {
  protected:
    ShortcutRecorderTest() {
        window.press(Qt::Key_Tab);
        EXPECT_EQ(window.focused(), u"Not Set");
        window.press(Qt::Key_Return);
    }

    TemporaryFolder folder;
    Settings settings{folder.path() + QStringLiteral("/settings")};
    Registrar registrar;
    GlobalShortcutSetup setup{settings, registrar, [] {}};
    QmlWindow window{R"(
        property int quits
        Shortcut { sequence: "Ctrl+Q"; onActivated: ++window.quits }
        ShortcutSettings { anchors.fill: parent; shortcut: window.setup }
    )",
                     {{QStringLiteral("setup"), QVariant::fromValue(&setup)}}};
};

TEST_F(ShortcutRecorderTest, TakesTheNextCombination) {
    window.press(Qt::Key_K, {}, keyK);  // needs Control, Alt or Super
    window.press(Qt::Key_K, Qt::ShiftModifier, keyK);
    window.press(Qt::Key_Control, Qt::ControlModifier, keyControl);
    EXPECT_EQ(setup.globalShortcut(), std::nullopt);
    window.press(Qt::Key_Q, Qt::ControlModifier | Qt::AltModifier, keyQ);
    EXPECT_EQ(setup.globalShortcut(),
              (AppShortcut{.keyCode = 12, .modifierRawValue = 0xC0000, .keyLabel = QStringLiteral("Q")}));
    EXPECT_EQ(window.focused(), u"Ctrl+Alt+Q");
    EXPECT_EQ(registrar.live, 1);

    window.press(Qt::Key_Return);
    EXPECT_EQ(registrar.live, 0);
    window.press(Qt::Key_Escape, {}, keyEscape);
    EXPECT_EQ(window.focused(), u"Ctrl+Alt+Q");
    EXPECT_EQ(registrar.live, 1);

    window.press(Qt::Key_Return);
    window.press(Qt::Key_Delete, {}, keyDelete);
    EXPECT_EQ(window.focused(), u"Not Set");
    EXPECT_EQ(registrar.live, 0);
}

TEST_F(ShortcutRecorderTest, WaitsForAnotherCombinationWhenOneCannotBeHad) {
    window.press(Qt::Key_K, Qt::ControlModifier | Qt::AltModifier, keyK);
    window.press(Qt::Key_Return);
    window.press(Qt::Key_S, Qt::ControlModifier, keyS);
    EXPECT_NE(setup.error(), u"");
    EXPECT_EQ(registrar.live, 0) << "it still waits";
    window.press(Qt::Key_Escape, {}, keyEscape);
    EXPECT_EQ(window.focused(), u"Ctrl+Alt+K");
    EXPECT_EQ(registrar.live, 1) << "the old one";

    window.press(Qt::Key_Return);
    window.press(Qt::Key_S, Qt::ControlModifier, keyS);
    window.press(Qt::Key_Q, Qt::ControlModifier | Qt::AltModifier, keyQ);
    EXPECT_EQ(window.focused(), u"Ctrl+Alt+Q");
    EXPECT_EQ(setup.error(), u"");
}

TEST_F(ShortcutRecorderTest, LeavesTheKeyboardOnItsButtonWhenTheUserGoesToAnotherWindow) {
    QWindow* const settings = QGuiApplication::focusWindow();
    window.press(Qt::Key_K, Qt::ControlModifier | Qt::AltModifier, keyK);
    window.press(Qt::Key_Return);
    EXPECT_EQ(registrar.live, 0) << "it waits for a new one";
    {
        const QmlWindow other("Item {}");
        EXPECT_EQ(registrar.live, 1);
    }
    settings->requestActivate();
    waitUntil([&] { return settings->isActive(); });
    EXPECT_EQ(window.focused(), u"Ctrl+Alt+K");
    EXPECT_EQ(registrar.live, 1) << "coming back begins nothing";
}

TEST_F(ShortcutRecorderTest, CallsKeysAsTheyAreCalledOnTheUsersKeyboard) {
    constexpr quint32 keyY = 29, key2 = 11, keySemicolon = 47;
    const std::tuple<Qt::Key, quint32, const char*> cases[] = {
        {Qt::Key_Z, keyY, "Ctrl+Alt+Z"},                   // German
        {Qt::Key_Odiaeresis, keySemicolon, "Ctrl+Alt+Ö"},  // German
        {Qt::Key_Comma, 58, "Ctrl+Alt+,"},                 // French, where an English one has M
        {Qt::Key_QuoteDbl, key2, "Ctrl+Alt+2"},            // German, with Shift
        {Qt::Key(0x042F), 52, "Ctrl+Alt+Z"},               // Russian
    };
    for (const auto& [key, place, name] : cases) {
        window.press(key, Qt::ControlModifier | Qt::AltModifier, place);
        EXPECT_EQ(window.focused(), QString::fromUtf8(name));
        window.press(Qt::Key_Return);
    }
}

}  // namespace

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
