#include "App/Setup/GlobalShortcutSetup.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace {

/// A keyboard that other programs use too.
class FakeRegistrar final : public GlobalShortcutRegistrar {
  public:
    std::unique_ptr<GlobalShortcutRegistration> registerShortcut(const AppShortcut& shortcut,
                                                                 std::function<void()> onPress) override {
        if (shortcut.keyLabel == taken) throw GlobalShortcutError::unavailable();
        live[shortcut.keyLabel] = std::move(onPress);
        return std::make_unique<Registration>(*this, shortcut.keyLabel);
    }

    QString taken;
    std::map<QString, std::function<void()>> live;

  private:
    struct Registration final : GlobalShortcutRegistration {
        Registration(FakeRegistrar& registrar, QString key) : registrar(registrar), key(std::move(key)) {}
        ~Registration() override { registrar.live.erase(key); }
        FakeRegistrar& registrar;
        const QString key;
    };
};

class GlobalShortcutSetupTest : public testing::Test {
  protected:
    std::vector<std::string> liveKeys() const {
        std::vector<std::string> keys;
        keys.reserve(registrar.live.size());
        for (const auto& entry : registrar.live) keys.push_back(entry.first.toStdString());
        return keys;
    }

    const AppShortcut k{.keyCode = 40, .modifierRawValue = AppShortcut::control, .keyLabel = QStringLiteral("K")};
    const AppShortcut r{.keyCode = 15, .modifierRawValue = AppShortcut::option, .keyLabel = QStringLiteral("R")};
    TemporaryFolder folder;
    Settings settings{folder.path() + QStringLiteral("/settings")};
    FakeRegistrar registrar;
    int presses = 0;
    GlobalShortcutSetup setup{settings, registrar, [this] { ++presses; }};
};

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(GlobalShortcutSetupTest, KeepsTheShortcutForTheNextStart) {
    setup.setGlobalShortcut(k);
    registrar.live.at(QStringLiteral("K"))();
    EXPECT_EQ(presses, 1);

    GlobalShortcutSetup next(settings, registrar, [] {});
    EXPECT_EQ(next.globalShortcut(), k);
    next.setGlobalShortcut(std::nullopt);
    EXPECT_EQ(GlobalShortcutSetup(settings, registrar, [] {}).globalShortcut(), std::nullopt);
}

TEST_F(GlobalShortcutSetupTest, StartsWithAShortcutThatIsNoLongerToBeHad) {
    setup.setGlobalShortcut(k);
    setup.setShortcutRecording(true);
    registrar.taken = k.keyLabel;
    GlobalShortcutSetup next(settings, registrar, [] {});
    next.installGlobalShortcut();
    EXPECT_THAT(liveKeys(), IsEmpty());
    EXPECT_FALSE(next.works());
    EXPECT_NE(next.error(), u"");
    next.setGlobalShortcut(r);
    EXPECT_THAT(liveKeys(), ElementsAre("R"));
    EXPECT_EQ(next.error(), u"");
}

TEST_F(GlobalShortcutSetupTest, TheOldOneStaysWhenTheNewOneCantBeHad) {
    setup.setGlobalShortcut(k);
    registrar.taken = r.keyLabel;
    for (const AppShortcut& refused : {r, AppShortcut{.keyCode = 15, .modifierRawValue = AppShortcut::shift}}) {
        setup.setShortcutRecording(true);
        setup.installGlobalShortcut();       // the start may take longer than the user
        EXPECT_THAT(liveKeys(), IsEmpty());  // or the keys would start a recording while the user types them
        setup.setGlobalShortcut(refused);
        setup.setShortcutRecording(false);
        EXPECT_THAT(liveKeys(), ElementsAre("K"));
        EXPECT_TRUE(setup.works());
        EXPECT_EQ(setup.globalShortcut(), k);
        EXPECT_NE(setup.error(), u"");
    }
    registrar.taken.clear();
    setup.setGlobalShortcut(r);
    EXPECT_THAT(liveKeys(), ElementsAre("R"));
    EXPECT_EQ(setup.error(), u"");
}

}  // namespace
