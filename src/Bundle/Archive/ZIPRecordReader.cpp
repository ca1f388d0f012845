#include "Bundle/Archive/ZIPRecordReader.h"

#include "Bundle/Archive/ZIPRecord.h"
#include "Core/Files/FileError.h"

#include <algorithm>

using ZIPRecord::malformed;

QByteArray ZIPRecordReader::read(quint64 offset, quint64 count) {
    constexpr quint64 usualWindow = 4096;
    const auto archiveBytes = static_cast<quint64>(archive_.size());
    const quint64 end = ZIPRecord::sum(offset, count, "integer overflow in archive read range");
    if (end > archiveBytes) throw malformed("archive record extends past end of file");

    if (offset < windowOffset_ || end > windowOffset_ + static_cast<quint64>(window_.size())) {
        const quint64 size = std::min(std::max(count, usualWindow), archiveBytes - offset);
        window_.resize(static_cast<qsizetype>(size));
        windowOffset_ = offset;
        try {
            window_.truncate(archive_.readAt(static_cast<qint64>(offset), std::span(window_.data(), size)));
        } catch (const FileError&) {
            throw malformed("unable to read archive record");
        }
        if (static_cast<quint64>(window_.size()) < count) throw malformed("archive record is truncated");
    }
    return window_.sliced(static_cast<qsizetype>(offset - windowOffset_), static_cast<qsizetype>(count));
}
