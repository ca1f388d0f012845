#include "App/AIDataSharing/AIDataSharingRecipient.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

bool AIDataSharingRecipient::hasSafeEndpoint() const {
    return endpoint.scheme() == u"https" && !endpoint.host().isEmpty() && endpoint.userInfo().isEmpty() &&
           !endpoint.hasQuery() && !endpoint.hasFragment();
}

QString AIDataSharingRecipient::destinationDescription() const {
    return AppText::bilingual(u"%1（%2 兼容接口）", u"%1 (%2-compatible API)",
                              {endpoint.host(QUrl::FullyEncoded), providerName});
}

QString AIDataSharingRecipient::address() const { return endpoint.toString(QUrl::FullyEncoded); }

void AIDataSharingRecipient::describe(JsonMembers& json) {
    QString text = address();
    json.member("providerName", providerName);
    json.member("endpoint", text);
    json.member("isHosted", isHosted);
    if (json.isReading()) endpoint = QUrl(text, QUrl::StrictMode);
}
