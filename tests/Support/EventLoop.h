#pragma once

#include <QCoreApplication>
#include <QTimer>

#include <chrono>
#include <stdexcept>

/// Runs all that is ready on this thread, and all that follows from it, without waiting for timers or other threads.
inline void runPendingEvents() {
    struct Watcher final : QObject {
        bool sawEvent = false;
        bool eventFilter(QObject*, QEvent*) override {
            sawEvent = true;
            return false;
        }
    } watcher;
    QCoreApplication::instance()->installEventFilter(&watcher);
    do {
        watcher.sawEvent = false;
        QCoreApplication::processEvents();
    } while (watcher.sawEvent);
}

/// Turns the event loop until `isDone` holds; fails the test when that takes too long.
template <typename Condition>
void waitUntil(Condition isDone, std::chrono::milliseconds limit = std::chrono::seconds(30)) {
    const auto end = std::chrono::steady_clock::now() + limit;
    QTimer heartbeat;  // for conditions that other threads change
    heartbeat.start(5);
    while (!isDone()) {
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("The test waited too long.");
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}
