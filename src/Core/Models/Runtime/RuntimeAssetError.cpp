#include "Core/Models/Runtime/RuntimeAssetError.h"

namespace {

QStringView textOf(RuntimeAssetError::Kind kind) {
    using enum RuntimeAssetError::Kind;
    switch (kind) {
        case invalidCatalog:
            return u"资源校验失败，请重新安装岚序。";
        case unsafePath:
            return u"资源无法保存，请检查文件夹权限。";
        case corrupt:
            return u"资源校验失败，请重试。";
        case insufficientSpace:
            return u"磁盘空间不足，请腾出空间后重试。";
        case server:
            return u"下载暂不可用，请重试。";
        case unavailable:
            return u"语音资源尚未就绪。";
    }
    return {};
}

}  // namespace

RuntimeAssetError::RuntimeAssetError(Kind kind) : Error(textOf(kind).toString()), kind_(kind) {}
