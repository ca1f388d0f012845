#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>

#include <functional>
#include <vector>
#include <zlib.h>

/// A ZIP archive in which every field can lie. Unchanged, it is a good one.
struct CraftedArchive {
    /// What stands both before the data and in the directory.
    struct Header {
        quint16 flags = 0;
        quint16 method = 0;
        quint32 checksum = 0;
        quint32 compressedBytes = 0;
        quint32 uncompressedBytes = 0;
        QByteArray name;
        QByteArray extraField;
    };

    struct Member {
        Member(const QByteArray& name, const QByteArray& data) : data(data) {
            const auto* start = reinterpret_cast<const Bytef*>(data.constData());
            const auto size = static_cast<quint32>(data.size());
            local = {.checksum = static_cast<quint32>(::crc32(0, start, size)),
                     .compressedBytes = size,
                     .uncompressedBytes = size,
                     .name = name};
            central = local;
        }

        void changeHeaders(const std::function<void(Header&)>& change) {
            change(local);
            change(central);
        }
        void compress() {
            // zlib's header and checksum, and the size that Qt adds, have no place in an archive.
            data = qCompress(data).sliced(6).chopped(4);
            changeHeaders([this](Header& header) {
                header.method = 8;
                header.compressedBytes = static_cast<quint32>(data.size());
            });
        }

        Header local;
        Header central;
        QByteArray data;
        quint16 madeBy = 3 << 8;
        quint32 attributes = 0100644U << 16;
        quint16 disk = 0;
        qint64 offsetChange = 0;
    };

    struct EndRecord {
        quint16 disk = 0;
        quint16 directoryDisk = 0;
        quint16 entriesOnDisk = 0;
        quint16 entries = 0;
        quint32 directorySize = 0;
        quint32 directoryOffset = 0;
        quint16 commentSize = 0;
    };

    std::vector<Member> members{{"a.txt", "one"}, {"b.txt", "two"}};
    QByteArray comment;
    /// Changes the end record, which is right until then, and returns what goes between the directory and it.
    std::function<QByteArray(EndRecord&)> finish = [](EndRecord&) { return QByteArray(); };

    QByteArray bytes() const {
        QByteArray archive;
        QByteArray directory;
        for (const Member& member : members) {
            const auto offset = static_cast<quint32>(archive.size() + member.offsetChange);
            archive += record(quint32{0x04034b50}) + fields(member.local) + member.local.name +
                       member.local.extraField + member.data;
            directory += record(quint32{0x02014b50}, member.madeBy) + fields(member.central) +
                         record(quint16{0}, member.disk, quint16{0}, member.attributes, offset) + member.central.name +
                         member.central.extraField;
        }
        EndRecord end{.entriesOnDisk = static_cast<quint16>(members.size()),
                      .entries = static_cast<quint16>(members.size()),
                      .directorySize = static_cast<quint32>(directory.size()),
                      .directoryOffset = static_cast<quint32>(archive.size()),
                      .commentSize = static_cast<quint16>(comment.size())};
        const QByteArray between = finish(end);
        return archive + directory + between +
               record(quint32{0x06054b50}, end.disk, end.directoryDisk, end.entriesOnDisk, end.entries,
                      end.directorySize, end.directoryOffset, end.commentSize) +
               comment;
    }

    /// Little-endian numbers, one after the other.
    template <typename... Numbers>
    static QByteArray record(Numbers... numbers) {
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        stream.setByteOrder(QDataStream::LittleEndian);
        (stream << ... << numbers);
        return bytes;
    }

  private:
    static QByteArray fields(const Header& header) {
        return record(quint16{20}, header.flags, header.method, quint32{0}, header.checksum, header.compressedBytes,
                      header.uncompressedBytes, static_cast<quint16>(header.name.size()),
                      static_cast<quint16>(header.extraField.size()));
    }
};
