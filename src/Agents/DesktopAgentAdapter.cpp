#include "Agents/DesktopAgentAdapter.h"

#include "Core/Text/AppText.h"
#include "Platform/SecondClick.h"

#include <algorithm>

using namespace std::chrono_literals;

DesktopAgentAdapter::DesktopAgentAdapter(Clock& clock, AgentDescriptor descriptor, InstalledApplication application)
    : clock_(clock), descriptor_(std::move(descriptor)), application_(std::move(application)) {}

Async<> DesktopAgentAdapter::activate() const { applications_.activate(co_await open()); }

Async<DesktopWindow> DesktopAgentAdapter::openForManualPaste(std::function<Async<>()> validate) const {
    co_await validate();
    DesktopWindow window = co_await open();
    co_await validate();
    applications_.activate(window);
    co_return window;
}

Async<DesktopWindow> DesktopAgentAdapter::open() const {
    if (const auto pause = SecondClick::remaining(); pause > 0ms) co_await clock_.sleep(pause);
    if (const auto window = applications_.windowOf(application_)) co_return *window;

    // Of a program that runs without a window, as some do in the tray, this shows the window again.
    const std::vector<DesktopWindow> before = applications_.windows();
    InstalledApplications::launch(application_);
    constexpr auto patience = 20s;
    constexpr auto usualTime = 3s;
    const auto start = clock_.monotonic();
    while (clock_.monotonic() < start + patience) {
        co_await clock_.sleep(100ms);
        if (const auto window = applications_.windowOf(application_)) co_return *window;
        if (const auto window = windowSince(before)) co_return *window;
        if (clock_.monotonic() < start + usualTime) continue;
        if (const auto window = windowOfSameProgram()) co_return *window;
    }
    throw LaunchError(AppText::bilingual(u"%1 没有打开窗口。", u"%1 has not opened a window.", {application_.name}));
}

/// Programs that are started by something else, such as a single downloaded file, can only be told by their timing.
std::optional<DesktopWindow> DesktopAgentAdapter::windowSince(const std::vector<DesktopWindow>& before) const {
    for (const DesktopWindow& window : applications_.usableWindows()) {
        if (std::ranges::find(before, window.id, &DesktopWindow::id) != before.end()) continue;
        const RunningApplication owner = applications_.ownerOf(window);
        if (!owner.bundleIdentifier || owner.executable == application_.program) return window;
    }
    return std::nullopt;
}

/// A program that runs already may open no new window, and belong to another entry, too.
std::optional<DesktopWindow> DesktopAgentAdapter::windowOfSameProgram() const {
    if (application_.program.isEmpty()) return std::nullopt;
    for (const DesktopWindow& window : applications_.usableWindows()) {
        if (applications_.ownerOf(window).executable == application_.program) return window;
    }
    return std::nullopt;
}

Async<AgentTargetVerification> DesktopAgentAdapter::verifyTarget(DesktopWindow opened) const {
    AgentTargetVerification verification;
    constexpr int looks = 21;
    for (int look = 0; look < looks && !verification.isVerified; ++look) {
        if (look > 0) co_await clock_.sleep(100ms);
        verification.window = applications_.frontmostWindow();
        if (!verification.window) continue;
        const RunningApplication front = applications_.ownerOf(*verification.window);
        verification.activeBundleIdentifier = front.bundleIdentifier;
        verification.isVerified = front.processIdentifier == opened.processIdentifier ||
                                  InstalledApplications::isRunningAs(application_, front);
    }
    if (!verification.isVerified) verification.window.reset();
    co_return verification;
}
