#include "Core/InParallel.h"

#include <atomic>
#include <gtest/gtest.h>
#include <stdexcept>
#include <string>
#include <thread>

TEST(InParallel, ThrowsTheFirstFailureWhicheverComesFirst) {
    if (std::thread::hardware_concurrency() < 3) GTEST_SKIP() << "one thread does it all, in order";
    for (const std::size_t late : {0, 1}) {
        std::atomic<int> begun = 0;
        std::atomic<bool> hasOtherFailed = false;
        try {
            inParallel(2, [&](std::size_t number) {
                for (++begun; begun < 2;) std::this_thread::yield();
                while (number == late && !hasOtherFailed) std::this_thread::yield();
                hasOtherFailed = true;
                throw std::runtime_error(std::to_string(number));
            });
            ADD_FAILURE() << "no failure";
        } catch (const std::runtime_error& failure) {
            EXPECT_STREQ(failure.what(), "0");
        }
    }
}
