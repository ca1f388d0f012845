#include "App/Setup/PersonaSetup.h"
#include "Core/Text/AppText.h"
#include "Support/FakeClock.h"
#include "Support/FullDisk.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

class PersonaSetupTest : public testing::Test {
  protected:
    std::unique_ptr<PersonaSetup> start(const RuntimeResourceManager& manager) {
        return std::make_unique<PersonaSetup>(settings, notices, manager,
                                              [this](AppPersona persona) { return complete.contains(persona); });
    }
    std::optional<QString> stored() const { return settings.value<QString>(PersonaSetup::key); }

    const TemporaryFolder home;
    FakeClock clock;
    Settings settings{home.path("settings.json")};
    Notices notices;
    RuntimeAssetLocations locations;
    BundledSpeechAssets speechModel{locations, home.path()};
    RuntimeResourceManager bundled{clock, speechModel};
    /// Has a server to download from, and has not done so yet.
    RuntimeResourceManager downloading{clock, speechModel, RuntimeResourceDependencies{}};
    std::set<AppPersona> complete{AppPersona::orvel, AppPersona::irvessa};
};

}  // namespace

TEST_F(PersonaSetupTest, KeepsTheChoice) {
    const auto setup = start(bundled);
    EXPECT_EQ(setup->selectedPersonaText(), u"orvel");
    int changes = 0;
    QObject::connect(setup.get(), &PersonaSetup::selectedPersonaChanged, [&] {
        EXPECT_EQ(stored(), u"irvessa"_s);
        EXPECT_EQ(AppText::currentPersona(), AppPersona::irvessa);
        ++changes;
    });
    setup->select(u"irvessa"_s);
    setup->select(u"irvessa"_s);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(start(bundled)->selectedPersona(), AppPersona::irvessa);
}

TEST_F(PersonaSetupTest, StaysWithTheOldOneWhenTheDiskIsFull) {
    const auto setup = start(bundled);
    withFilesLimitedTo(0, [&] { setup->select(u"irvessa"_s); });
    EXPECT_EQ(notices.title(), u"Could Not Change the Character");
    EXPECT_EQ(setup->selectedPersona(), AppPersona::orvel);
    EXPECT_EQ(AppText::currentPersona(), AppPersona::orvel);

    settings.set(PersonaSetup::key, u"irvessa"_s);
    complete.erase(AppPersona::irvessa);
    withFilesLimitedTo(0, [&] { EXPECT_EQ(start(bundled)->selectedPersona(), AppPersona::orvel); });
}

TEST_F(PersonaSetupTest, OffersOnlyWhoseArtworkIsThere) {
    const auto setup = start(downloading);
    EXPECT_THAT(setup->availablePersonas(), ElementsAre(u"orvel"_s));
    setup->select(u"irvessa"_s);
    EXPECT_EQ(setup->selectedPersona(), AppPersona::orvel);
    EXPECT_EQ(notices.title(), u"Character Artwork Is Incomplete");
    EXPECT_EQ(stored(), std::nullopt);

    EXPECT_THAT(start(bundled)->availablePersonas(), ElementsAre(u"orvel"_s, u"irvessa"_s));
    settings.set(PersonaSetup::key, u"irvessa"_s);
    EXPECT_EQ(start(downloading)->selectedPersona(), AppPersona::irvessa) << "chosen before: it stays";
    complete.erase(AppPersona::irvessa);
    EXPECT_EQ(start(bundled)->selectedPersona(), AppPersona::orvel);
    EXPECT_EQ(stored(), u"orvel"_s);
}

TEST_F(PersonaSetupTest, TheChosenOneComesBackWithItsArtwork) {
    settings.set(PersonaSetup::key, u"irvessa"_s);
    complete.erase(AppPersona::irvessa);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(start(bundled)->selectedPersona(), AppPersona::orvel);
    complete.insert(AppPersona::irvessa);
    const auto setup = start(bundled);
    EXPECT_EQ(setup->selectedPersona(), AppPersona::irvessa);
    EXPECT_EQ(stored(), u"irvessa"_s);
    setup->select(u"orvel"_s);
    EXPECT_EQ(start(bundled)->selectedPersona(), AppPersona::orvel) << "chosen since then";
}
