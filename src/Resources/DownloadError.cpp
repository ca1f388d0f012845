#include "Resources/DownloadError.h"

namespace {

QString textOf(DownloadError::Kind kind) {
    using enum DownloadError::Kind;
    switch (kind) {
        case notConnected:
            return QStringLiteral("网络已断开");
        case timedOut:
            return QStringLiteral("下载超时，请重试");
        case failed:
            return QStringLiteral("准备失败，请重试");
    }
    return {};
}

}  // namespace

DownloadError::DownloadError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
