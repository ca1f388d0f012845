#include "UI/AppTextType.h"

#include "Core/Text/AppText.h"

QString AppTextType::bilingual(const QString& chinese, const QString& english, const QStringList& values) const {
    return AppText::bilingual(chinese, english, AppText::Values(values.begin(), values.end()));
}

QString AppTextType::recordingCountdownCaption() { return AppText::recordingCountdownCaption(); }
