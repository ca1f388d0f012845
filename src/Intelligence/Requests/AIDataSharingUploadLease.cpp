#include "Intelligence/Requests/AIDataSharingUploadLease.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(AIDataSharingConsentError::Kind kind) {
    using enum AIDataSharingConsentError::Kind;
    switch (kind) {
        case declined:
            return AppText::bilingual(
                u"未允许向第三方 AI 分享文字。本机材料已保留，可手动补任务和步骤；需要 AI 时可再次整理。",
                u"Text sharing with third-party AI was not allowed. Local materials are preserved; edit the task and "
                u"steps manually, or retry AI organization when ready.");
        case invalidDestination:
            return AppText::bilingual(u"AI 接收地址无法安全确认，未发送文字。",
                                      u"The AI destination could not be verified safely. No text was sent.");
    }
    Q_UNREACHABLE();
}

}  // namespace

AIDataSharingConsentError::AIDataSharingConsentError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
