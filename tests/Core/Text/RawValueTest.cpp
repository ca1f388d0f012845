#include "Core/Text/RawValue.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

enum class Phase { ready, likelyDone, failed };
enum class PhaseWithoutText { ready, failed, late };
enum class PhaseWithTextTooMany { ready };
enum class PhaseInTheMiddle { ready, late, failed };

}  // namespace

template <>
struct RawValues<Phase> {
    static constexpr std::array texts{"ok", "likely-done", "failed"};
};
template <>
struct RawValues<PhaseWithoutText> {
    static constexpr std::array texts{"ready", "failed"};
};
template <>
struct RawValues<PhaseWithTextTooMany> {
    static constexpr std::array texts{"ready", "failed"};
};
template <>
struct RawValues<PhaseInTheMiddle> {
    static constexpr std::array texts{"ready", "failed", "late"};
};

TEST(RawValue, GivesEachEnumeratorItsText) {
    EXPECT_EQ(rawValue(Phase::likelyDone), u"likely-done"_s);
    EXPECT_EQ(fromRawValue<Phase>(u"ok"_s), Phase::ready);
    EXPECT_EQ(fromRawValue<Phase>(u"OK"_s), std::nullopt);
}

TEST(RawValue, NoticesTextsThatBelongToOtherEnumerators) {
    EXPECT_TRUE(textsFitEnumerators<Phase>);
    EXPECT_FALSE(textsFitEnumerators<PhaseWithoutText>);
    EXPECT_FALSE(textsFitEnumerators<PhaseWithTextTooMany>);
    EXPECT_FALSE(textsFitEnumerators<PhaseInTheMiddle>);
}
