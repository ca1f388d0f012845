#include "Agents/DesktopAgentAdapter.h"
#include "Support/AgentPrograms.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(DesktopAgentAdapter, DoesNotWaitForeverForAWindow) {
    const AgentPrograms agents;
    FakeClock clock;
    const DesktopAgentAdapter adapter(clock, {}, InstalledApplications::find(u"claude-desktop"_s).value());
    AsyncScope scope;
    Async<> opening = scope.run(adapter.activate());
    clock.advance(1min);
    EXPECT_THROW(runAsync(std::move(opening)), LaunchError);
}
