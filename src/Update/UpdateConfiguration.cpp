#include "Update/UpdateConfiguration.h"

#include <QUrl>

UpdateConfiguration UpdateConfiguration::ofThisBuild() {
    return {.feedURL = QStringLiteral(UPDATE_FEED),
            .publicKey = QStringLiteral(UPDATE_PUBLIC_KEY),
            .version = QStringLiteral(APPLICATION_VERSION),
            .build = QStringLiteral(BUILD_NUMBER)};
}

bool UpdateConfiguration::isSecure() const {
    const QUrl url(feedURL, QUrl::StrictMode);
    constexpr qsizetype keyBytes = 32;
    constexpr qsizetype keyTextLength = 44;  // the decoder also takes texts without their padding
    return url.isValid() && url.scheme() == u"https" && !url.host().isEmpty() && url.userInfo().isEmpty() &&
           url.path() == u"/updates/appcast.xml" && !url.hasQuery() && !url.hasFragment() &&
           publicKey.size() == keyTextLength && publicKeyBytes().size() == keyBytes;
}

QByteArray UpdateConfiguration::publicKeyBytes() const {
    return QByteArray::fromBase64(publicKey.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
}
