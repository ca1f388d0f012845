#include "Core/Models/Bundle/VantleBundleError.h"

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

VantleBundleError VantleBundleError::missingAsset(const QString& path) {
    return {Kind::missingAsset, QStringLiteral("Asset is missing: ") + path};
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
            QStringLiteral("zip failed with status ") + QString::number(status) + QStringLiteral(": ") + message};
}

VantleBundleError VantleBundleError::zipTimedOut(double seconds) {
    return {Kind::zipTimedOut,
            QStringLiteral("zip exceeded its ") + decimalText(seconds) + QStringLiteral("-second wall-clock deadline")};
}

VantleBundleError VantleBundleError::buildTimedOut(double seconds) {
    return {Kind::buildTimedOut, QStringLiteral("bundle build exceeded its ") + decimalText(seconds) +
                                     QStringLiteral("-second end-to-end deadline")};
}

VantleBundleError VantleBundleError::outputAlreadyExists(const QString& path) {
    return {Kind::outputAlreadyExists, QStringLiteral("Output already exists: ") + path};
}

VantleBundleError VantleBundleError::invalidBundle(const QString& message) {
    return {Kind::invalidBundle, QStringLiteral("Invalid work bundle: ") + message};
}
