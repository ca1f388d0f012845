#include "UI/Settings/Trash/RecoveryTrashPresentation.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(RecoveryTrashPresentationTest, RoundsUpToHoursOnTheLastDayAndToDaysBefore) {
    const std::pair<std::chrono::nanoseconds, QString> cases[] = {
        {-1s, QStringLiteral("Expired; cleanup pending")},
        {0s, QStringLiteral("Expired; cleanup pending")},
        {1ns, QStringLiteral("1 hour left")},
        {1h, QStringLiteral("1 hour left")},
        {1h + 1s, QStringLiteral("2 hours left")},
        {24h, QStringLiteral("24 hours left")},
        {24h + 1s, QStringLiteral("2 days left")},
        {48h, QStringLiteral("2 days left")},
        {48h + 1s, QStringLiteral("3 days left")},
        {7 * 24h, QStringLiteral("7 days left")},
    };
    const Date now(std::chrono::sys_days{std::chrono::year(2025) / 3 / 4});
    for (const auto& [remaining, text] : cases) {
        EXPECT_EQ(RecoveryTrashPresentation::remainingTime(now + remaining, now), text) << remaining.count();
    }
}
