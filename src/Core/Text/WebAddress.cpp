#include "Core/Text/WebAddress.h"

#include "Core/Text/Secrets.h"

#include <QUrl>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

/// `part` begins with what separates it from the part before.
QString withoutSecret(const QString& part) {
    // Another address, for example, may be the value, with each of its separators escaped.
    if (!Secrets::isIn(part) && !Secrets::isIn(QUrl::fromPercentEncoding(part.toUtf8()))) return part;
    return part.first(std::max<qsizetype>(part.indexOf(u'=') + 1, 1)) + u"***"_s;
}

QString withoutPassword(const QString& authority) {
    const qsizetype host = authority.lastIndexOf(u'@');
    if (host < 0) return authority;
    return withoutSecret(u'/' + authority.first(host).section(u':', 0, 0)).sliced(1) + authority.sliced(host);
}

/// Each part is looked at alone: nothing but a secret shall be missing.
QString withoutSecrets(const QString& address) {
    const auto nextPart = [&](qsizetype from) {
        const auto isSeparator = [](QChar unit) { return QStringView(u"/?#&;").contains(unit); };
        return std::find_if(address.begin() + from, address.end(), isSeparator) - address.begin();
    };
    const qsizetype authority = address.indexOf(u"//") + 2;
    qsizetype end = nextPart(authority);
    QString result = address.first(authority) + withoutPassword(address.sliced(authority, end - authority));
    while (end < address.size()) {
        const qsizetype start = std::exchange(end, nextPart(end + 1));
        result += withoutSecret(address.sliced(start, end - start));
    }
    return result;
}

}  // namespace

std::optional<QString> Text::webAddress(const QString& text) {
    const QUrl url(text);
    const bool isWeb = url.scheme() == u"http" || url.scheme() == u"https";
    if (!url.isValid() || !isWeb || url.host().isEmpty()) return std::nullopt;
    return withoutSecrets(QUrl(text, QUrl::StrictMode).isValid() ? text : url.toString(QUrl::FullyEncoded));
}
