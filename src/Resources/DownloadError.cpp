#include "Resources/DownloadError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(DownloadError::Kind kind) {
    using enum DownloadError::Kind;
    switch (kind) {
        case notConnected:
            return AppText::bilingual(u"网络已断开", u"No network connection");
        case timedOut:
            return AppText::bilingual(u"下载超时，请重试", u"The download timed out. Please try again");
        case failed:
            return AppText::bilingual(u"准备失败，请重试", u"Preparation failed. Please try again");
    }
    return {};
}

}  // namespace

DownloadError::DownloadError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
