#include "Bundle/Archive/VantleArchiveIO.h"

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Archive/ZIPRecord.h"
#include "Bundle/Archive/ZIPWriter.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Text/Canonical.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <new>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleInspectionError;
using TakeBytes = std::function<void(QByteArrayView)>;

// Named in failures
const QString extraction = u"ZIP extraction"_s;
const QString creation = u"ZIP creation"_s;

/// Uncompresses bytes that arrive in pieces, and hands over the result in pieces.
class Inflater {
  public:
    explicit Inflater(TakeBytes take) : take_(std::move(take)) {
        constexpr int withoutHeader = -MAX_WBITS;
        if (::inflateInit2(&stream_, withoutHeader) != Z_OK) throw std::bad_alloc();
    }
    Inflater(const Inflater&) = delete;
    Inflater& operator=(const Inflater&) = delete;
    ~Inflater() { ::inflateEnd(&stream_); }

    /// Stops at the end of the compressed data, and where they are damaged.
    void add(QByteArrayView packed) {
        stream_.next_in = reinterpret_cast<const Bytef*>(packed.data());
        stream_.avail_in = static_cast<uInt>(packed.size());
        while (status_ == Z_OK) {
            stream_.next_out = content_.data();
            stream_.avail_out = content_.size();
            status_ = ::inflate(&stream_, Z_NO_FLUSH);
            if (stream_.next_out != content_.data()) take_(QByteArrayView(content_.data(), stream_.next_out));
        }
        if (status_ == Z_BUF_ERROR) status_ = Z_OK;  // it only needs more
    }

    /// True when the compressed data ended with the last byte that was added.
    bool isComplete() const { return status_ == Z_STREAM_END && stream_.avail_in == 0; }

  private:
    TakeBytes take_;
    z_stream stream_{};
    int status_ = Z_OK;
    std::array<Bytef, 1 << 17> content_;
};

/// Hands over a member's content. False when it can't be the whole, because the packed data are damaged.
bool unpack(const InputFile& archive, const ZIPCentralDirectoryParser::Entry& entry, const TakeBytes& take,
            const StopCheck& check) {
    const auto readPacked = [&](const TakeBytes& takePacked) {
        archive.readPieces(takePacked, check, static_cast<qint64>(entry.dataOffset),
                           static_cast<qint64>(entry.compressedBytes));
    };
    if (entry.compressionMethod == ZIPRecord::stored) {
        readPacked(take);
        return true;
    }
    if (entry.compressionMethod == ZIPRecord::deflated) {
        Inflater inflater(take);
        readPacked([&](QByteArrayView packed) { inflater.add(packed); });
        return inflater.isComplete();
    }
    throw Failure::processFailed(extraction, 1,
                                 u"compression method %1 is not supported"_s.arg(entry.compressionMethod));
}

/// Ends work that takes longer than a healthy disk needs, after the caller's own reasons to end it.
StopCheck withTimeLimit(const StopCheck& check, const QString& work) {
    using namespace std::chrono;
    static constexpr seconds limit(120);
    return [check, work, end = steady_clock::now() + limit] {
        check();
        if (steady_clock::now() >= end) throw Failure::processTimedOut(work, duration<double>(limit).count());
    };
}

}  // namespace

VantleArchiveIO::VantleArchiveIO(InputFile archive, const StopCheck& check) : archive_(std::move(archive)) {
    for (const Entry& entry : BundleArchivePreflight().validatedEntries(archive_, check)) {
        names_.push_back(entry.path);
        entries_.insert(Text::canonical(entry.path), entry);
    }
}

bool VantleArchiveIO::contains(const QString& name) const { return entries_.contains(Text::canonical(name)); }

void VantleArchiveIO::readPieces(const QString& name, qint64 maximumBytes,
                                 const std::function<void(QByteArrayView)>& take, const StopCheck& check) const {
    const Entry& entry = this->entry(name);
    if (maximumBytes < 0 || entry.uncompressedBytes > static_cast<quint64>(maximumBytes)) {
        throw Failure::entryTooLarge(name, maximumBytes);
    }

    const StopCheck limitedCheck = withTimeLimit(check, extraction);
    quint64 bytes = 0;
    quint32 checksum = 0;
    const auto deliver = [&](QByteArrayView piece) {
        limitedCheck();
        bytes += static_cast<quint64>(piece.size());
        if (bytes > entry.uncompressedBytes) {
            throw Failure::entryTooLarge(name, static_cast<qint64>(entry.uncompressedBytes));
        }
        checksum = ZIPRecord::checksum(piece, checksum);
        take(piece);
    };
    if (!unpack(archive_, entry, deliver, limitedCheck) || bytes != entry.uncompressedBytes ||
        checksum != entry.checksum) {
        throw Failure::checksumMismatch(name);
    }
}

std::optional<qint64> VantleArchiveIO::offsetOfContent(const QString& name) const {
    const Entry& entry = this->entry(name);
    if (entry.compressionMethod != ZIPRecord::stored || entry.compressedBytes == 0) return std::nullopt;
    return static_cast<qint64>(entry.dataOffset);
}

QByteArray VantleArchiveIO::readEntry(const QString& name, qint64 maximumBytes, const StopCheck& check) const {
    QByteArray content;
    readPieces(name, maximumBytes, [&](QByteArrayView piece) { content.append(piece); }, check);
    return content;
}

void VantleArchiveIO::extractEntry(const QString& name, const QString& destination, qint64 maximumBytes,
                                   const StopCheck& check) const {
    Files::ensureFolder(Paths::parent(destination));
    try {
        OutputFile file(destination, OutputFile::Existing::refused, Storage::temporary);
        readPieces(name, maximumBytes, [&](QByteArrayView piece) { file.write(piece); }, check);
        file.finish();
    } catch (const FileError& error) {
        if (error.kind() != FileError::Kind::exists) throw;
        throw Failure::invalidBundle(u"Refusing to overwrite an extracted file at "_s + destination + u'.');
    }
}

void VantleArchiveIO::extractArchive(const std::vector<QString>& names, const QString& destination,
                                     const StopCheck& check) const {
    if (Files::exists(destination)) {
        throw Failure::invalidBundle(u"Refusing to extract over an existing directory: "_s + destination);
    }
    Files::ensureFolder(Paths::parent(destination));
    ScratchFolder folder(Paths::unfinished(destination));
    for (const QString& name : names) {
        extractEntry(name, folder.path() + u'/' + name, static_cast<qint64>(entry(name).uncompressedBytes), check);
    }
    folder.keepAs(destination);
}

void VantleArchiveIO::createArchive(const QString& folder, const std::vector<QString>& names,
                                    const QString& archivePath, const StopCheck& check, Storage storage,
                                    std::optional<Date> date, const std::function<void(const QString& name)>& packed) {
    const StopCheck limitedCheck = withTimeLimit(check, creation);
    OutputFile archive(archivePath, OutputFile::Existing::refused, storage);
    ZIPWriter writer(archive, date);
    for (const QString& name : names) {
        writer.add(name, folder + u'/' + name, limitedCheck);
        if (packed) packed(name);
    }
    writer.finish();
    archive.finish();
}

const VantleArchiveIO::Entry& VantleArchiveIO::entry(const QString& name) const {
    // The agents' command line tools would take such a name for an option or a pattern.
    const auto isPattern = [](QChar unit) { return QStringView(u"*?[]").contains(unit); };
    if (name.startsWith(u'-') || std::ranges::any_of(name, isPattern)) {
        throw Failure::invalidBundle(u"ZIP member names containing command or wildcard syntax are unsupported: "_s +
                                     name);
    }
    const auto found = entries_.constFind(Text::canonical(name));
    if (found == entries_.cend()) throw Failure::unreadableEntry(name);
    return *found;
}
