#include "UI/Countdown/RecordingCountdown.h"

#include "Core/Async/AsyncScope.h"
#include "Core/Text/AppText.h"
#include "Platform/DesktopVisibility.h"
#include "Platform/EscapeKeyMonitor.h"
#include "Style/ScreenReader.h"

#include <QQmlComponent>

Async<bool> RecordingCountdown::run(int seconds) {
    if (seconds < 1) co_return true;
    {
        // Whoever changes their mind wants to stop the countdown, and to lose nothing of what lies under it.
        const Promise<bool> isComplete;
        const EscapeKeyMonitor escape([isComplete] { isComplete.resolve(false); },
                                      EscapeKeyMonitor::OtherPrograms::DoNotGetIt);
        QQmlComponent component(&engine_);
        component.setData("import Brivanta.UI\nRecordingCountdownPanels {}", {});
        const std::unique_ptr<QObject> panels(
            component.createWithInitialProperties({{QStringLiteral("remaining"), seconds}}));
        AsyncScope counting;
        counting.start(count(*panels, seconds), isComplete);
        ScreenReader::say(AppText::bilingual(u"%1 秒后开始录制，按 Esc 取消。",
                                             u"Recording starts in %1 seconds. Escape cancels.", {seconds}));
        if (!co_await isComplete.future()) {
            ScreenReader::say(AppText::bilingual(u"已取消，没有录制。", u"Cancelled. Nothing is recorded."));
            co_return false;
        }
    }
    Q_EMIT completed();
    co_return true;
}

Async<bool> RecordingCountdown::count(QObject& panels, int seconds) {
    const auto end = clock_.monotonic() + std::chrono::seconds(seconds);
    while (seconds > 0) {
        panels.setProperty("remaining", seconds);
        // Later the recording would hear it.
        if (seconds == 1) ScreenReader::say(AppText::bilingual(u"开始", u"Now"));
        --seconds;
        co_await clock_.sleep(end - std::chrono::seconds(seconds) - clock_.monotonic());
        if (!co_await DesktopVisibility::isVisible()) co_return false;
    }
    co_return true;
}
