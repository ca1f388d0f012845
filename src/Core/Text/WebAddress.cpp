#include "Core/Text/WebAddress.h"

#include <QUrl>

std::optional<QString> Text::webAddress(const QString& text) {
    const QUrl url(text);
    const bool isWeb = url.scheme() == u"http" || url.scheme() == u"https";
    if (!url.isValid() || !isWeb || url.host().isEmpty()) return std::nullopt;
    return QUrl(text, QUrl::StrictMode).isValid() ? text : url.toString(QUrl::FullyEncoded);
}
