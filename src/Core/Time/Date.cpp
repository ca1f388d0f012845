#include "Core/Time/Date.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QTimeZone>

#include <cmath>

using namespace std::chrono;

namespace {

constexpr auto since2001 = seconds(978307200);

double toSeconds(nanoseconds time) {
    // Split, so that the whole seconds don't cost the fraction its precision.
    const auto whole = floor<seconds>(time);
    return static_cast<double>(whole.count()) + static_cast<double>((time - whole).count()) / 1e9;
}

std::optional<nanoseconds> fromSeconds(double value) {
    constexpr double limit = 9.2e9;  // just below the 64-bit range of nanoseconds
    if (!(std::fabs(value) < limit)) return std::nullopt;
    const double whole = std::floor(value);
    return seconds(static_cast<qint64>(whole)) + nanoseconds(std::llround((value - whole) * 1e9));
}

}  // namespace

Date wholeSeconds(Date date) { return floor<seconds>(date); }

QString isoText(Date date) {
    const auto whole = floor<seconds>(date).time_since_epoch().count();
    return QDateTime::fromSecsSinceEpoch(whole, QTimeZone::utc()).toString(u"yyyy-MM-dd'T'HH:mm:ss'Z'");
}

std::optional<Date> dateFromIsoText(const QString& text) {
    static const QRegularExpression form(QStringLiteral(R"(\A\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:Z|[+-]\d\d:\d\d)\z)"));
    if (!form.match(text).hasMatch()) return std::nullopt;
    const QDateTime parsed = QDateTime::fromString(text, Qt::ISODate);
    if (!parsed.isValid()) return std::nullopt;
    return dateFromSecondsSince1970(static_cast<double>(parsed.toSecsSinceEpoch()));
}

double secondsSince1970(Date date) { return toSeconds(date.time_since_epoch()); }

std::optional<Date> dateFromSecondsSince1970(double value) {
    const auto time = fromSeconds(value);
    return time ? std::optional(Date(*time)) : std::nullopt;
}

double secondsSince2001(Date date) { return toSeconds(date.time_since_epoch() - since2001); }

std::optional<Date> dateFromSecondsSince2001(double value) {
    const auto time = fromSeconds(value);
    // A date near the limit may pass it once the years between the two origins are added.
    if (!time || !dateFromSecondsSince1970(value + static_cast<double>(since2001.count()))) return std::nullopt;
    return Date(*time + since2001);
}
