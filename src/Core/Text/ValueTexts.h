#pragma once

#include "Core/Time/Date.h"

/// File sizes and dates as a person reads them, in the language of the interface and the user's time zone.
namespace AppText {

/// "Zero KB", "1 byte", "12 KB", "12.4 MB", "1.25 GB": a KB is 1000 bytes.
QString fileSize(qint64 bytes);

/// "03:07"; an hour is "60:00".
QString minutesAndSeconds(qint64 milliseconds);
/// "1:05", and from one hour on "1:00:05": how long something takes to hear.
QString formatDuration(qint64 milliseconds);

/// "Dec 25, 2:38 PM", "12月25日 14:38"
QString dayAndTime(Date date);
/// "Dec 25, 2025, 2:38 PM", "2025年12月25日 14:38"
QString dateAndTime(Date date);
/// "Dec 25, 2025", "2025年12月25日"
QString day(Date date);
/// "Version 2 · Dec 25, 2:38 PM", the first without its number: the versions of a task often have one name.
QString versionAndTime(qint64 version, Date createdAt);

}  // namespace AppText
