#include "App/Library/VantleTaskRevisionSaveError.h"

#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

VantleTaskRevisionSaveError VantleTaskRevisionSaveError::sourceIdentityMismatch(const QUuid& expected,
                                                                                const QUuid& actual) {
    return {Kind::sourceIdentityMismatch,
            AppText::bilingual(
                u"当前库记录与 ZIP 内的工作包身份不一致（预期 %1，实际 %2），为避免串包已停止保存。",
                u"The library record does not match the bundle identity inside the ZIP (expected %1, actual %2). "
                u"Saving stopped to prevent cross-bundle revisions.",
                {uuidText(expected), uuidText(actual)})};
}

VantleTaskRevisionSaveError VantleTaskRevisionSaveError::libraryMutationBusy() {
    return {Kind::libraryMutationBusy,
            AppText::bilingual(u"另一个工作包新版本正在保存，请等它完成。",
                               u"Another work bundle revision is being saved. Wait for it to finish.")};
}
