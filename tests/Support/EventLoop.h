#pragma once

#include <QCoreApplication>
#include <QTimer>

#include <chrono>
#include <source_location>
#include <stdexcept>
#include <string>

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

/// How long a test waits for what must happen, on a busy machine too.
inline constexpr std::chrono::seconds patience(60);

/// Turns the event loop until `isDone` holds; fails the test when that takes too long, and tells which wait it was.
/// Functions that wait for somebody else pass on who it is.
template <typename Condition>
void waitUntil(Condition isDone, std::chrono::milliseconds limit = patience,
               std::source_location caller = std::source_location::current()) {
    const auto end = std::chrono::steady_clock::now() + limit;
    QTimer heartbeat;  // for conditions that other threads change
    heartbeat.start(5);
    while (!isDone()) {
        if (std::chrono::steady_clock::now() > end) {
            throw std::runtime_error("The test waited in vain at " + std::string(caller.file_name()) + ':' +
                                     std::to_string(caller.line()));
        }
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
}
template <typename Condition>
void waitUntil(Condition isDone, std::source_location caller) {
    waitUntil(isDone, patience, caller);
}
