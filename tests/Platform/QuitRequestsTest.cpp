#include "Platform/QuitRequests.h"
#include "Support/EventLoop.h"

#include <csignal>
#include <gtest/gtest.h>

TEST(QuitRequests, TellsOfSignalsAsLongAsItLives) {
    {
        const QuitRequests requests;
        int count = 0;
        QObject::connect(&requests, &QuitRequests::requested, &requests, [&] { ++count; });
        for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
            const int before = count;
            std::raise(signal);
            waitUntil([&] { return count > before; });
        }
    }
    EXPECT_EXIT(std::raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
}
