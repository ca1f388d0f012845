#pragma once

#include "Bundle/Archive/BundleArchivePreflightError.h"

#include <QByteArrayView>
#include <QtEndian>

#include <concepts>
#include <isa-l/crc.h>
#define ZLIB_CONST  // for compressing what may not be changed
#include <zlib.h>

/// The records of a ZIP archive: their marks, and reading them where they may have been made to do harm.
namespace ZIPRecord {

constexpr quint32 localHeaderSignature = 0x04034b50;
constexpr quint32 directoryEntrySignature = 0x02014b50;
constexpr quint32 endRecordSignature = 0x06054b50;

constexpr quint16 encryptedFlag = 1 << 0;
/// Checksum and sizes follow the data and may be missing before it.
constexpr quint16 dataDescriptorFlag = 1 << 3;
constexpr quint16 utf8NameFlag = 1 << 11;

// Compression methods
constexpr quint16 stored = 0;
constexpr quint16 deflated = 8;

/// The CRC-32 of bytes, or of bytes that follow others with the checksum `earlier`.
inline quint32 checksum(QByteArrayView bytes, quint32 earlier = 0) {
    const auto* start = reinterpret_cast<const unsigned char*>(bytes.data());
    return ::crc32_gzip_refl(earlier, start, static_cast<quint64>(bytes.size()));
}

inline BundleArchivePreflightError malformed(const char* reason) {
    return BundleArchivePreflightError::malformedArchive(QString::fromLatin1(reason));
}

/// Refuses a sum that is too large for 64 bits.
inline quint64 sum(quint64 a, quint64 b, const char* overflow) {
    quint64 result = 0;
    if (__builtin_add_overflow(a, b, &result)) throw malformed(overflow);
    return result;
}

/// The number at this place of a record.
template <std::unsigned_integral Number>
Number number(QByteArrayView record, qsizetype offset) {
    constexpr qsizetype width = sizeof(Number);
    if (offset < 0 || offset > record.size() - width) {
        throw BundleArchivePreflightError::malformedArchive(QStringLiteral("truncated UInt%1 field").arg(width * 8));
    }
    return qFromLittleEndian<Number>(record.data() + offset);
}

}  // namespace ZIPRecord
