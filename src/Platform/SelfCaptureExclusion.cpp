#include "Platform/SelfCaptureExclusion.h"

QString SelfCaptureExclusion::ownBundleIdentifier() { return QStringLiteral("app.brivanta.mac"); }

bool SelfCaptureExclusion::isOrvelBundleIdentifier(const std::optional<QString>& identifier) {
    return identifier && (identifier->toLower() + u'.').startsWith(ownBundleIdentifier() + u'.');
}
