#include "Platform/QuitRequests.h"
#include "Support/EventLoop.h"

#include <csignal>
#include <gtest/gtest.h>

TEST(QuitRequests, TellsOfSignalsAsLongAsItLives) {
    {
        const QuitRequests requests;
        int count = 0;
        QObject::connect(&requests, &QuitRequests::requested, &requests, [&] { ++count; });
        std::raise(SIGTERM);
        waitUntil([&] { return count == 1; });
    }
    EXPECT_EXIT(std::raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
}
