#pragma once

#include <QtNumeric>

#include <limits>

/// Sums that stop at the end of the range instead of overflowing: for times and sizes from stored files, which may
/// hold any number.

inline qint64 saturatingAdd(qint64 a, qint64 b) {
    qint64 sum = 0;
    if (!qAddOverflow(a, b, &sum)) return sum;
    return b > 0 ? std::numeric_limits<qint64>::max() : std::numeric_limits<qint64>::min();
}

inline qint64 saturatingSubtract(qint64 a, qint64 b) {
    qint64 difference = 0;
    if (!qSubOverflow(a, b, &difference)) return difference;
    return b < 0 ? std::numeric_limits<qint64>::max() : std::numeric_limits<qint64>::min();
}

inline qint64 saturatingDistance(qint64 a, qint64 b) {
    return a < b ? saturatingSubtract(b, a) : saturatingSubtract(a, b);
}
