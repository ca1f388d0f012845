#include "UI/Companion/IdleActions.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;

Async<> performIdleActions(Clock& clock, QStringList actions, std::function<bool()> isBusy,
                           std::function<Async<>(QString)> act) {
    const QString sleepy = QStringLiteral("sleepy"), wake = QStringLiteral("wake");
    const bool canWake = actions.removeAll(wake) > 0;
    if (actions.isEmpty()) co_return;
    auto& random = *QRandomGenerator::global();
    while (true) {
        co_await clock.sleep(8s + std::chrono::milliseconds(random.bounded(7001)));
        if (isBusy()) continue;
        const QString& action = actions.at(random.bounded(static_cast<int>(actions.size())));
        co_await act(action);
        if (canWake && action == sleepy) co_await act(wake);
        co_await act({});
    }
}
