#include "UI/Settings/Trash/RecoveryTrashPresentation.h"

#include "Core/Text/AppText.h"

QString RecoveryTrashPresentation::remainingTime(Date expiresAt, Date now) {
    if (expiresAt <= now) return AppText::bilingual(u"已到期，正在清理", u"Expired; cleanup pending");
    const auto hours = std::chrono::ceil<std::chrono::hours>(expiresAt - now);
    if (hours > std::chrono::days(1)) {
        return AppText::bilingual(u"还剩 %1 天", u"%1 days left",
                                  {std::chrono::ceil<std::chrono::days>(hours).count()});
    }
    return AppText::bilingual(u"还剩 %1 小时", hours.count() == 1 ? u"1 hour left" : u"%1 hours left", {hours.count()});
}
