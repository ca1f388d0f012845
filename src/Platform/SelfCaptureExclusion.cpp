#include "Platform/SelfCaptureExclusion.h"

#include <algorithm>
#include <mutex>

namespace {

struct PanelUse {
    std::chrono::nanoseconds begin{}, end{};
};
std::mutex mutex;
PanelUse lastUse{.begin = std::chrono::nanoseconds::max()};

}  // namespace

QString SelfCaptureExclusion::ownBundleIdentifier() { return QStringLiteral("app.brivanta.mac"); }

bool SelfCaptureExclusion::isOrvelBundleIdentifier(const std::optional<QString>& identifier) {
    return identifier && (identifier->toLower() + u'.').startsWith(ownBundleIdentifier() + u'.');
}

bool SelfCaptureExclusion::isCopiedRequest(const QString& text) {
    return text.startsWith(u"这是我的工作演示。请阅读下面的工作包") ||
           text.startsWith(u"This is a demonstration of my work. Please read the work bundle below");
}

void SelfCaptureExclusion::panelUseHasBegun(std::chrono::nanoseconds now) {
    const std::scoped_lock lock(mutex);
    lastUse = {now, std::chrono::nanoseconds::max()};
}

void SelfCaptureExclusion::panelUseHasEnded(std::chrono::nanoseconds now) {
    const std::scoped_lock lock(mutex);
    lastUse.end = std::min(lastUse.end, now);
}

bool SelfCaptureExclusion::isPanelUse(std::chrono::nanoseconds time) {
    const std::scoped_lock lock(mutex);
    return time >= lastUse.begin - panelDelay && time <= lastUse.end;
}
