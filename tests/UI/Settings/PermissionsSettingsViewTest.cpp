#include "Support/FakeClock.h"
#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"

using namespace Qt::StringLiterals;

TEST(PermissionsSettingsView, OffersToLookAgainForWhatIsMissing) {
    const TemporaryFolder home;
    TestApplication app(home);
    PermissionSetup& permissions = *app.model->permissions();
    app.hasMicrophone = false;
    runAsync(permissions.refreshPermissions());
    QmlWindow window("PermissionsSettingsView { anchors.fill: parent; model: window.app }",
                     {{u"app"_s, QVariant::fromValue(app.model.get())}});
    window.press(Qt::Key_Tab);
    ASSERT_EQ(window.focused(), u"Recheck");
    app.hasMicrophone = true;
    window.press(Qt::Key_Return);
    waitUntil([&] { return permissions.microphone() == PermissionSetup::State::Granted; });
}

TEST(RuntimeResourceProgressView, PreparesWhatItsButtonNames) {
    const TemporaryFolder home;
    FakeClock clock;
    RuntimeAssetLocations locations;
    BundledSpeechAssets speechModel(locations, home.path());
    const RuntimeResourceDependencies server{
        .catalog = [] { return RuntimeAssetCatalog{.assets = {{.id = u"whisper"_s}, {.id = u"irvessa"_s}}}; },
        .whisperReady = []() -> Async<bool> { co_return true; },
        .prepareWhisper = [](const QString&) -> Async<> { co_return; },
        .existing = [](const RuntimeAsset&) -> Async<std::optional<QString>> { co_return std::nullopt; },
    };
    RuntimeResourceManager resources(clock, speechModel, server, true);
    resources.start(u"en"_s);
    QmlWindow window("RuntimeResourceProgressView { anchors.fill: parent; resources: window.resources }",
                     {{u"resources"_s, QVariant::fromValue(&resources)}});
    window.press(Qt::Key_Tab);
    ASSERT_EQ(window.focused(), u"Prepare Speech");
    window.press(Qt::Key_Return);
    using Phase = RuntimeResourceManager::Phase;
    waitUntil([&] { return resources.speechPhase() == Phase::ready; });
    waitUntil([&] { return resources.personaPhase() == Phase::awaitingConsent; });
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
