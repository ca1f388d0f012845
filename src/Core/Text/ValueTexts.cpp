#include "Core/Text/ValueTexts.h"

#include "Core/Text/AppText.h"
#include "Core/Text/IcuText.h"

#include <QLocale>

#include <array>
#include <cmath>
#include <memory>
#include <unicode/datefmt.h>

namespace {

/// The language of the interface with the habits of the user's region, such as a clock of 24 hours.
icu::Locale interfaceLocale() {
    UErrorCode status = U_ZERO_ERROR;
    const icu::Locale preferred = icu::Locale::forLanguageTag(AppText::preferredLanguage().toStdString(), status);
    if (U_FAILURE(status)) return icu::Locale::getUS();
    return AppText::usesChinese() ? preferred : icu::Locale("en", preferred.getCountry());
}

/// `fields` is an ICU skeleton: which parts to show, in the order and form that the locale gives them.
QString formatted(Date date, const char16_t* fields) {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::DateFormat> format(
        icu::DateFormat::createInstanceForSkeleton(fields, interfaceLocale(), status));
    if (U_FAILURE(status)) return isoText(date);
    icu::UnicodeString text;
    format->format(secondsSince1970(date) * 1000, text);
    return IcuText::toQString(text).replace(u'\u202F', u' ');
}

}  // namespace

QString AppText::fileSize(qint64 bytes) {
    if (bytes <= 0) return verbatimBilingual(u"0 KB", u"Zero KB");
    if (bytes == 1) return verbatimBilingual(u"1 字节", u"1 byte");
    if (bytes < 1000) return verbatimBilingual(u"%1 字节", u"%1 bytes", {bytes});

    struct Unit {
        QStringView name;
        double steps;  // sizes are rounded to this part of the unit
    };
    static constexpr std::array units{Unit{u" KB", 1}, Unit{u" MB", 10}, Unit{u" GB", 100}, Unit{u" TB", 100}};
    auto unit = units.begin();
    double size = static_cast<double>(bytes) / 1000;
    const auto rounded = [&] { return std::round(size * unit->steps) / unit->steps; };
    for (; rounded() >= 1000 && unit + 1 != units.end(); ++unit) size /= 1000;
    return QString::number(rounded(), 'f', QLocale::FloatingPointShortest).append(unit->name);
}

QString AppText::minutesAndSeconds(qint64 milliseconds) {
    const qint64 seconds = std::max<qint64>(0, milliseconds) / 1000;
    return QStringLiteral("%1:%2").arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0'));
}

QString AppText::formatDuration(qint64 milliseconds) {
    const qint64 seconds = std::max<qint64>(0, milliseconds) / 1000;
    const QString minutes = QString::number(seconds / 60 % 60);
    const QString end = QStringLiteral(":%1").arg(seconds % 60, 2, 10, QChar(u'0'));
    return seconds < 3600 ? minutes + end : QStringLiteral("%1:%2").arg(seconds / 3600).arg(minutes, 2, u'0') + end;
}

QString AppText::dayAndTime(Date date) { return formatted(date, u"MMMdjm"); }
QString AppText::dateAndTime(Date date) { return formatted(date, u"yMMMdjm"); }
QString AppText::day(Date date) { return formatted(date, u"yMMMd"); }

QString AppText::versionAndTime(qint64 version, Date createdAt) {
    const QString time = dayAndTime(createdAt);
    return version > 1 ? bilingual(u"第 %1 版 · %2", u"Version %1 · %2", {version, time}) : time;
}
