#include "Bundle/Archive/ZIPWriter.h"

#include "Bundle/Archive/ZIPRecord.h"
#include "Core/Files/FileError.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <concepts>
#include <limits>
#include <new>

namespace {

/// Compresses bytes that arrive in pieces, and hands over the result in pieces.
class Deflater {
  public:
    explicit Deflater(std::function<void(QByteArrayView)> take) : take_(std::move(take)) {
        constexpr int withoutHeader = -MAX_WBITS;
        constexpr int usualMemory = 8;
        if (::deflateInit2(&stream_, Z_DEFAULT_COMPRESSION, Z_DEFLATED, withoutHeader, usualMemory,
                           Z_DEFAULT_STRATEGY) != Z_OK) {
            throw std::bad_alloc();
        }
    }
    Deflater(const Deflater&) = delete;
    Deflater& operator=(const Deflater&) = delete;
    ~Deflater() { ::deflateEnd(&stream_); }

    void add(QByteArrayView bytes) { run(bytes, Z_NO_FLUSH); }
    void finish() { run({}, Z_FINISH); }

  private:
    void run(QByteArrayView bytes, int flush) {
        stream_.next_in = reinterpret_cast<const Bytef*>(bytes.data());
        stream_.avail_in = static_cast<uInt>(bytes.size());
        do {
            stream_.next_out = packed_.data();
            stream_.avail_out = packed_.size();
            ::deflate(&stream_, flush);
            take_(QByteArrayView(packed_.data(), stream_.next_out));
        } while (stream_.avail_out == 0);
    }

    std::function<void(QByteArrayView)> take_;
    z_stream stream_{};
    std::array<Bytef, 1 << 16> packed_;
};

/// A text has no NUL characters; other files have some near their start.
bool isText(const InputFile& file) {
    std::array<char, 8000> start;
    const auto end = start.begin() + file.readAt(0, start);
    return end != start.begin() && std::find(start.begin(), end, '\0') == end;
}

/// The date and the time as ZIP headers hold them: from 1980 on, in steps of two seconds.
quint32 dosTime(std::chrono::sys_seconds moment) {
    using namespace std::chrono;
    const sys_days earliest = year(1980) / 1 / 1;
    const sys_days latest = year(2107) / 12 / 31;
    moment = std::clamp<sys_seconds>(moment, earliest, latest);
    const auto day = floor<days>(moment);
    const year_month_day date(day);
    const hh_mm_ss time(moment - day);
    const int year = static_cast<int>(date.year()) - 1980;
    return static_cast<quint32>(year) << 25 | static_cast<unsigned>(date.month()) << 21 |
           static_cast<unsigned>(date.day()) << 16 | static_cast<quint32>(time.hours().count()) << 11 |
           static_cast<quint32>(time.minutes().count()) << 5 | static_cast<quint32>(time.seconds().count() / 2);
}

/// Numbers of a record, one after the other.
template <std::unsigned_integral... Numbers>
QByteArray record(Numbers... numbers) {
    QByteArray bytes;
    const auto append = [&bytes](auto number) {
        const auto stored = qToLittleEndian(number);
        bytes.append(reinterpret_cast<const char*>(&stored), sizeof stored);
    };
    (append(numbers), ...);
    return bytes;
}

/// What the headers before a member's data and in the directory say alike.
struct Description {
    QByteArray name;
    std::chrono::sys_seconds modified;
    quint16 compressionMethod = 0;
    quint32 checksum = 0;
    quint32 compressedBytes = 0;
    quint32 uncompressedBytes = 0;

    QByteArray fields() const {
        constexpr quint16 neededVersion = 20;
        return record(neededVersion, ZIPRecord::utf8NameFlag, compressionMethod, dosTime(modified), checksum,
                      compressedBytes, uncompressedBytes, static_cast<quint16>(name.size()),
                      static_cast<quint16>(exactTime().size()));
    }
    QByteArray nameAndExtraField() const { return name + exactTime(); }

  private:
    /// Readers take the time of the header for a local one; this one is UTC.
    QByteArray exactTime() const {
        constexpr quint16 id = 0x5455;
        constexpr quint16 size = 5;
        constexpr quint8 hasModification = 1;
        return record(id, size, hasModification, static_cast<quint32>(modified.time_since_epoch().count()));
    }
};

}  // namespace

void ZIPWriter::add(const QString& name, const InputFile& file, const StopCheck& check) {
    const bool isCompressed = isText(file);
    const std::chrono::sys_seconds fileDate(std::chrono::seconds(file.identity().modificationSeconds));
    Description member{.name = name.toUtf8(),
                       .modified = date_ ? std::chrono::floor<std::chrono::seconds>(*date_) : fileDate,
                       .compressionMethod = isCompressed ? ZIPRecord::deflated : ZIPRecord::stored};
    const auto localHeader = [&member] {
        return record(ZIPRecord::localHeaderSignature) + member.fields() + member.nameAndExtraField();
    };
    const qint64 headerOffset = size_;
    write(localHeader());
    const qint64 dataOffset = size_;

    if (!isCompressed) archive_.reserve(file.size());
    std::optional<Deflater> deflater;
    if (isCompressed) deflater.emplace([this](QByteArrayView packed) { write(packed); });
    qint64 uncompressedBytes = 0;
    file.readPieces(
        [&](QByteArrayView piece) {
            member.checksum = ZIPRecord::checksum(piece, member.checksum);
            uncompressedBytes += piece.size();
            isCompressed ? deflater->add(piece) : write(piece);
        },
        check);
    if (isCompressed) deflater->finish();

    member.compressedBytes = fitting<quint32>(size_ - dataOffset);
    member.uncompressedBytes = fitting<quint32>(uncompressedBytes);
    archive_.overwrite(headerOffset, localHeader());

    constexpr quint16 madeOnUnix = 3 << 8 | 20;
    constexpr quint16 none = 0;
    constexpr quint32 ordinaryFile = 0100644U << 16;
    directory_ += record(ZIPRecord::directoryEntrySignature, madeOnUnix) + member.fields() +
                  record(none, none, none, ordinaryFile, fitting<quint32>(headerOffset)) + member.nameAndExtraField();
    ++memberCount_;
}

void ZIPWriter::finish() {
    constexpr quint16 none = 0;
    const auto count = fitting<quint16>(memberCount_);
    const QByteArray endRecord = record(ZIPRecord::endRecordSignature, none, none, count, count,
                                        fitting<quint32>(directory_.size()), fitting<quint32>(size_), none);
    write(directory_);
    write(endRecord);
}

void ZIPWriter::write(QByteArrayView bytes) {
    archive_.write(bytes);
    size_ += bytes.size();
}

template <typename Number>
Number ZIPWriter::fitting(qint64 number) const {
    if (number >= std::numeric_limits<Number>::max()) {
        throw FileError(FileError::Task::write, archive_.path(), FileError::Kind::tooLarge);
    }
    return static_cast<Number>(number);
}
