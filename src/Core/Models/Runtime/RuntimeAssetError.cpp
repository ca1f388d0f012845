#include "Core/Models/Runtime/RuntimeAssetError.h"

#include "Core/Text/AppText.h"

namespace {

QString textOf(RuntimeAssetError::Kind kind) {
    using enum RuntimeAssetError::Kind;
    switch (kind) {
        case invalidCatalog:
            return AppText::bilingual(u"资源校验失败，请重新安装岚序。",
                                      u"The resources are damaged. Please reinstall Pemble.");
        case unsafePath:
            return AppText::bilingual(u"资源无法保存，请检查文件夹权限。",
                                      u"The resources could not be saved. Check the folder's permissions.");
        case corrupt:
            return AppText::bilingual(u"资源校验失败，请重试。", u"The resources are damaged. Please try again.");
        case insufficientSpace:
            return AppText::bilingual(u"磁盘空间不足，请腾出空间后重试。",
                                      u"There is not enough disk space. Free some space and try again.");
        case server:
            return AppText::bilingual(u"下载暂不可用，请重试。",
                                      u"The download is not available right now. Please try again.");
        case unavailable:
            return AppText::bilingual(u"语音资源尚未就绪。", u"The speech resources are not ready yet.");
    }
    return {};
}

}  // namespace

RuntimeAssetError::RuntimeAssetError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
