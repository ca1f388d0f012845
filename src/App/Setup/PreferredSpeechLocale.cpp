#include "App/Setup/PreferredSpeechLocale.h"

#include "Core/Text/AppText.h"

QString preferredSpeechLocale() { return AppText::usesChinese() ? QStringLiteral("zh-CN") : QStringLiteral("en-US"); }
