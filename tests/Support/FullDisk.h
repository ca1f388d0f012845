#pragma once

#include <QScopeGuard>

#include <concepts>
#include <csignal>
#include <sys/resource.h>

/// Runs `work` while no file of this process can grow beyond some bytes: writing then ends half-way, as on a full disk.
template <std::invocable Work>
void withFilesLimitedTo(rlim_t bytes, Work work) {
    rlimit usual;
    ::getrlimit(RLIMIT_FSIZE, &usual);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const auto restore = qScopeGuard([&] {
        ::setrlimit(RLIMIT_FSIZE, &usual);
        std::signal(SIGXFSZ, handler);
    });
    const rlimit small{.rlim_cur = bytes, .rlim_max = usual.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &small);
    work();
}
