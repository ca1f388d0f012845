#include "Core/Models/Bundle/VantleBundleError.h"

#include "Core/Text/AppText.h"

#include <QLocale>

namespace {

/// 120 seconds read "120.0".
QString decimalText(double number) {
    const QString text = QString::number(number, 'g', QLocale::FloatingPointShortest);
    return text.contains(u'.') || text.contains(u'e') ? text : text + QStringLiteral(".0");
}

}  // namespace

VantleBundleError VantleBundleError::invalidRelativePath(const QString& path) {
    return {Kind::invalidRelativePath, QStringLiteral("Invalid asset relative path: ") + path};
}

VantleBundleError VantleBundleError::duplicateRelativePath(const QString& path) {
    return {Kind::duplicateRelativePath, QStringLiteral("Duplicate asset relative path: ") + path};
}

VantleBundleError VantleBundleError::unsupportedAsset(const QString& path) {
    return {Kind::unsupportedAsset, QStringLiteral("Asset is not a regular file: ") + path};
}

VantleBundleError VantleBundleError::assetOutsideAllowedDirectories(const QString& path) {
    return {Kind::assetOutsideAllowedDirectories,
            QStringLiteral("Asset path is outside the bundle allowlist: ") + path};
}

VantleBundleError VantleBundleError::zipFailed(qint32 status, const QString& message) {
    return {Kind::zipFailed,
            AppText::bilingual(u"无法压缩工作包（状态 %1）：%2", u"zip failed with status %1: %2", {status, message})};
}

VantleBundleError VantleBundleError::zipTimedOut(double seconds) {
    return {Kind::zipTimedOut,
            AppText::bilingual(u"压缩工作包超过了 %1 秒的时限。", u"zip exceeded its %1-second wall-clock deadline",
                               {decimalText(seconds)})};
}

VantleBundleError VantleBundleError::buildTimedOut(double seconds) {
    return {Kind::buildTimedOut,
            AppText::bilingual(u"生成工作包超过了 %1 秒的时限。",
                               u"bundle build exceeded its %1-second end-to-end deadline", {decimalText(seconds)})};
}

VantleBundleError VantleBundleError::outputAlreadyExists(const QString& path) {
    return {Kind::outputAlreadyExists, QStringLiteral("Output already exists: ") + path};
}

VantleBundleError VantleBundleError::invalidBundle(const QString& message) {
    return {Kind::invalidBundle, QStringLiteral("Invalid work bundle: ") + message};
}
