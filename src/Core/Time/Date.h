#pragma once

#include <QString>

#include <chrono>
#include <optional>

/// A wall-clock moment. Nanoseconds keep every date that a stored file can hold as a fractional number of
/// seconds, so that a file can be read and written again without changing it.
using Date = std::chrono::sys_time<std::chrono::nanoseconds>;

/// "2025-03-04T05:06:07Z": UTC, whole seconds, the fraction cut off.
QString isoText(Date date);

/// Reads exactly that form, or the same with a numeric zone such as "+08:00"; nothing for any other text.
std::optional<Date> dateFromIsoText(const QString& text);

/// The date without its fraction of a second: what isoText keeps.
Date wholeSeconds(Date date);

double secondsSince1970(Date date);
/// Nothing when the number is not finite or too far away for a Date (years 1678 to 2261 fit).
std::optional<Date> dateFromSecondsSince1970(double seconds);

/// Some stored files count from 1 January 2001, 00:00 UTC.
double secondsSince2001(Date date);
std::optional<Date> dateFromSecondsSince2001(double seconds);
