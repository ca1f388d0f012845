#include "Platform/Linux/Accessibility/ChromiumDescription.h"

#include <QThread>

std::optional<AccessibleElement> ChromiumDescription::elementAt(QPoint place) {
    std::optional<AccessibleElement> last;
    constexpr int mostLooks = 4;
    for (int look = 0; look < mostLooks; ++look) {
        const auto found = BrowserDescription::elementAt(place);
        if (look > 0 && found == last) return found;
        last = found;
        QThread::msleep(100);
        facts().forgetAll();  // each look begins with the window
    }
    return std::nullopt;
}
