#pragma once

#include "Core/Async/Promise.h"

/// The next time that `sender` emits `signal`, counted from this call:
///
///     Async<> finished = nextSignal(process, &QProcess::finished);
///     process.start();
///     co_await std::move(finished);
///
/// When the sender is deleted first, the wait ends with a CancelledError. The sender may live in another thread.
template <typename Sender, typename Signal>
Async<> nextSignal(Sender& sender, Signal signal) {
    Promise<> emitted;
    Async<> future = emitted.future();
    QObject::connect(
        &sender, signal, &sender, [emitted = std::move(emitted)] { emitted.resolve(); },
        static_cast<Qt::ConnectionType>(Qt::DirectConnection | Qt::SingleShotConnection));
    return future;
}
