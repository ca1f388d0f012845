#include "App/AIDataSharing/PrivacyContact.h"

QString PrivacyContact::page() { return QStringLiteral(PRIVACY_PAGE); }

QString PrivacyContact::mailAddress() { return QStringLiteral(PRIVACY_CONTACT); }
