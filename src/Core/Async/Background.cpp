#include "Core/Async/Background.h"

#include <QThreadPool>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <openssl/crypto.h>

namespace {

/// Most functions wait for disks and other programs, and one that hangs keeps its thread: so there are many more
/// threads than processors. Never destroyed, as that would wait for all of them.
QThreadPool& threads() {
    static QThreadPool* const pool = [] {
        auto* const created = new QThreadPool;
        created->setMaxThreadCount(64);
        return created;
    }();
    return *pool;
}

}  // namespace

void startInBackground(std::unique_ptr<QRunnable> job) {
    threads().start([job = std::shared_ptr<QRunnable>(std::move(job))] {
        job->run();
        // What OpenSSL keeps for a thread it would otherwise free in the end, at the same time as the main thread.
        OPENSSL_thread_stop();
    });
}

int endBackgroundWork(int exitCode, std::chrono::milliseconds patience) {
    if (threads().waitForDone(static_cast<int>(patience.count()))) return exitCode;
    std::fflush(nullptr);
    std::_Exit(exitCode);
}
