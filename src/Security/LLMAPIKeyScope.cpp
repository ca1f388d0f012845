#include "Security/LLMAPIKeyScope.h"

#include "Core/Files/VantleFileHash.h"

QString LLMAPIKeyScope::keychainAccount() const {
    const QString name = rawValue(provider);
    const QByteArray scope = name.toUtf8() + '|' + baseURL.toEncoded();
    return name + u'.' + VantleFileHash::hexDigest(scope);
}
