#include "UI/AppTextType.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

QString AppTextType::bilingual(const QString& chinese, const QString& english, const QStringList& values) const {
    return AppText::bilingual(chinese, english, AppText::Values(values.begin(), values.end()));
}

QString AppTextType::recordingCountdownCaption() { return AppText::recordingCountdownCaption(); }

QString AppTextType::minutesAndSeconds(qint64 milliseconds) { return AppText::minutesAndSeconds(milliseconds); }
