#include "UI/AppTextType.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

namespace {

class Texts final : public QObject {
    Q_OBJECT

  public:
    using QObject::QObject;

    Q_INVOKABLE static QString bilingual(const QString& chinese, const QString& english,
                                         const QStringList& values = {}) {
        return AppText::bilingual(chinese, english, AppText::Values(values.begin(), values.end()));
    }
};

}  // namespace

AppTextType::AppTextType(QJSEngine& engine)
    : bilingual_(engine.newQObject(new Texts(this)).property(QStringLiteral("bilingual"))) {}

bool AppTextType::usesChinese() { return AppText::usesChinese(); }

QString AppTextType::recordingCountdownCaption() { return AppText::recordingCountdownCaption(); }

QString AppTextType::formatDuration(qint64 milliseconds) { return AppText::formatDuration(milliseconds); }

#include "AppTextType.moc"
