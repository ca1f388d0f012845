#include "Core/InParallel.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>
#include <vector>

void inParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
    std::atomic<std::size_t> next = 0;
    std::atomic<std::size_t> end = count;
    std::exception_ptr failure;
    std::mutex failureMutex;
    // Numbers are taken in their order: when one fails, all lower ones have begun and may still fail, too.
    const auto takePart = [&] {
        for (std::size_t number = next++; number < end; number = next++) {
            try {
                work(number);
            } catch (...) {
                const std::scoped_lock lock(failureMutex);
                if (number >= end) continue;
                end = number;
                failure = std::current_exception();
            }
        }
    };
    const auto helpPatiently = [&takePart] {
        constexpr int patience = 5;  // a quarter of the usual share while others want the processor
        ::setpriority(PRIO_PROCESS, static_cast<id_t>(::gettid()), patience);  // of this thread only
        takePart();
    };
    {
        const std::size_t threadCount = std::min<std::size_t>(std::thread::hardware_concurrency(), count);
        std::vector<std::jthread> helpers;
        while (helpers.size() + 1 < threadCount) helpers.emplace_back(helpPatiently);
        takePart();
    }
    if (failure) std::rethrow_exception(failure);
}
