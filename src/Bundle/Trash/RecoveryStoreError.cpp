#include "Bundle/Trash/RecoveryStoreError.h"

#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Text/AppText.h"

namespace {

QString textOf(RecoveryStoreError::Kind kind) {
    using enum RecoveryStoreError::Kind;
    switch (kind) {
        case unsafePath:
            return AppText::bilingual(
                u"无法安全读取这份恢复材料，原内容没有改动。",
                u"These recovery materials cannot be accessed safely. The originals were not changed.");
        case unavailable:
            return AppText::bilingual(
                u"找不到完整的恢复材料，原内容没有改动。",
                u"The complete recovery materials are unavailable. The originals were not changed.");
        case invalidManifest:
            return AppText::bilingual(u"恢复信息损坏或版本不受支持，材料仍保留在原处。",
                                      u"The recovery record is damaged or unsupported. Its materials remain in place.");
        case changedEvidence:
            return AppText::bilingual(u"恢复材料已变化，无法确认完整性；没有覆盖现有内容。",
                                      u"The recovery materials changed. No existing content was overwritten.");
        case alreadyExists:
            return AppText::bilingual(u"同一标识的记录已经存在，没有覆盖。",
                                      u"A record with this identity already exists. Nothing was overwritten.");
        case expired:
            return AppText::bilingual(u"这条记录已超过 %1 天保留期。",
                                      u"This record has passed its %1-day retention period.",
                                      {RecoveryStore::retention.count()});
        case busy:
            return AppText::bilingual(u"请先结束当前录制、命名或保存，再恢复记录。",
                                      u"Finish the current recording, naming, or save before restoring a record.");
    }
    return {};
}

}  // namespace

RecoveryStoreError::RecoveryStoreError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
