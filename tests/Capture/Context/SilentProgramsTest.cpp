#include "Capture/Context/SilentPrograms.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Uuid.h"
#include "Platform/Linux/Accessibility/KnownPrograms.h"
#include "Platform/Linux/ProcessStatus.h"
#include "Support/CaptureContext.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

#include <gmock/gmock.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

/// Laid out before anything asks for it: the system looks only once.
const struct Home {
    Home() {
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        folder.write("applications/browser.desktop",
                     "[Desktop Entry]\nType=Application\nName=Browser\nExec=sh\nCategories=Network;WebBrowser;\n");
        folder.write("applications/editor.desktop", "[Desktop Entry]\nType=Application\nName=Editor\nExec=sh\n");
    }
    const TemporaryFolder folder;
} home;

}  // namespace

TEST(SilentPrograms, AreWhyClicksInThemHaveNoNames) {
    const SystemClock clock;
    const auto recorder = beginningNow({}, clock).recorder;
    const auto click = [&](const QString& context, const std::optional<QString>& name) {
        SemanticAction action{.kind = u"activate"_s};
        if (name) action.attributes = {{SemanticAction::elementRole, u"link"_s}, {SemanticAction::elementName, *name}};
        return recorder
            ->record({.type = SemanticAction::eventType,
                      .source = CaptureChannel::interaction,
                      .contextRef = context,
                      .payload = action.payload()})
            .id;
    };
    const auto program = [](const QString& identifier, const QString& name) {
        return RunningApplication{.processIdentifier = getpid(), .bundleIdentifier = identifier, .localizedName = name};
    };
    SilentPrograms browsers;
    browsers.note(program(u"browser"_s, u"Browser"_s), u"page"_s);
    browsers.note(program(u"editor"_s, u"Editor"_s), u"letter"_s);
    const QUuid nameless = click(u"page"_s, std::nullopt);
    click(u"page"_s, u"Next"_s);
    click(u"letter"_s, std::nullopt);
    const auto gaps = [&] {
        browsers.record(*recorder);
        std::vector<SessionEvent> found = recorder->snapshot();
        std::erase_if(found, [](const SessionEvent& event) { return event.type != SessionEvent::gapType; });
        return found;
    };
    EXPECT_THAT(gaps(), testing::IsEmpty()) << "it tells what it shows";

    KnownPrograms::notePresence(getpid(), false);
    const auto found = gaps();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].payload.at(u"reason"_s), KnownGaps::silentBrowser);
    EXPECT_EQ(found[0].payload.at(u"affectedEventRefs"_s), JSONValue(JSONValue::Array{uuidText(nameless)}));

    KnownPrograms::notePresence(getpid(), true);
    EXPECT_EQ(gaps().size(), 1u) << "it had only just been started";

    QProcess nextService;
    do {
        nextService.kill();
        nextService.waitForFinished();
        nextService.start(u"sleep"_s, {u"60"_s});
        ASSERT_TRUE(nextService.waitForStarted());
    } while (ProcessStatus::startTimeOf(qint32(nextService.processId())) == ProcessStatus::startTimeOf(getpid()));
    KnownPrograms::noteBus(u"a bus"_s, getpid());
    KnownPrograms::notePresence(getpid(), false);
    EXPECT_EQ(gaps().size(), 2u) << "the first one is nobody's loss";
    KnownPrograms::noteBus(u"another bus"_s, qint32(nextService.processId()));
    EXPECT_EQ(gaps().size(), 2u) << "nobody has looked for them there";
    KnownPrograms::notePresence(getpid(), false);
    const auto lost = gaps();
    ASSERT_EQ(lost.size(), 4u) << "each program has one";
    EXPECT_EQ(lost[2].payload.at(u"reason"_s), KnownGaps::accessibilityEnded);
    EXPECT_EQ(lost[3].payload.at(u"reason"_s), KnownGaps::accessibilityEnded);
    nextService.kill();
    nextService.waitForFinished();
}
