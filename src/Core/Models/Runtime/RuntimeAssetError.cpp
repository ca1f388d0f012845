#include "Core/Models/Runtime/RuntimeAssetError.h"

namespace {

QString textOf(RuntimeAssetError::Kind kind) {
    using enum RuntimeAssetError::Kind;
    switch (kind) {
        case invalidCatalog:
            return QStringLiteral("资源校验失败，请重新安装岚序。");
        case unsafePath:
            return QStringLiteral("资源无法保存，请检查文件夹权限。");
        case corrupt:
            return QStringLiteral("资源校验失败，请重试。");
        case insufficientSpace:
            return QStringLiteral("磁盘空间不足，请腾出空间后重试。");
        case server:
            return QStringLiteral("下载暂不可用，请重试。");
        case unavailable:
            return QStringLiteral("语音资源尚未就绪。");
    }
    return {};
}

}  // namespace

RuntimeAssetError::RuntimeAssetError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
