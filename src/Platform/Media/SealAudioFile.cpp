#include "Platform/Media/SealAudioFile.h"

#include "Core/Files/FileError.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/FFmpeg.h"
#include "Platform/Media/LibAv.h"

#include <QFile>
#include <QtEndian>

#include <algorithm>

namespace {

/// What an M4A file consists of, without a part that was cut off.
struct Parts {
    bool hasHeader = false;
    bool isInPieces = false;
    qsizetype endOfSound = 0;
};

Parts partsOf(QByteArrayView file) {
    constexpr qsizetype headSize = 8;  // of a part: its size and its name
    Parts parts;
    for (qsizetype position = 0; position + headSize <= file.size();) {
        const auto size = qFromBigEndian<quint32>(file.data() + position);
        const QByteArrayView name = file.sliced(position + 4, 4);
        position += size;
        if (size < headSize || position > file.size()) break;
        parts.hasHeader |= name == "moov";
        parts.isInPieces |= name == "moof";
        if (name == "mdat") parts.endOfSound = position;
    }
    return parts;
}

/// Reads the packets of a sound file that lies in memory.
class Reader {
  public:
    explicit Reader(QByteArrayView file) : file_(file) {
        constexpr int bufferSize = 64 * 1024;
        auto* const buffer = static_cast<unsigned char*>(ffmpeg().av_malloc(bufferSize));
        input_.reset(ffmpeg().avio_alloc_context(buffer, bufferSize, 0, this, &read, nullptr, &seek));
        AVFormatContext* container = ffmpeg().avformat_alloc_context();
        container->pb = input_.get();
        LibAv::checked(
            ffmpeg().avformat_open_input(&container, nullptr, ffmpeg().av_find_input_format("mp4"), nullptr));
        container_.reset(container);
        LibAv::checked(ffmpeg().avformat_find_stream_info(container, nullptr));  // or the last packet has no length
        if (container->nb_streams != 1) throw AudioFileError(AVERROR_INVALIDDATA);
    }

    const AVStream& stream() const { return *container_->streams[0]; }

    /// False at the end.
    bool read(AVPacket* packet) { return ffmpeg().av_read_frame(container_.get(), packet) >= 0; }

  private:
    static int read(void* self, uint8_t* bytes, int count) {
        auto& reader = *static_cast<Reader*>(self);
        const qint64 size = std::min<qint64>(count, reader.file_.size() - reader.position_);
        if (size <= 0) return AVERROR_EOF;
        std::copy_n(reader.file_.data() + reader.position_, size, bytes);
        reader.position_ += size;
        return static_cast<int>(size);
    }

    static int64_t seek(void* self, int64_t offset, int whence) {
        auto& reader = *static_cast<Reader*>(self);
        return whence == AVSEEK_SIZE ? reader.file_.size() : reader.position_ = offset;
    }

    QByteArrayView file_;
    qint64 position_ = 0;
    LibAv::Owned<AVIOContext> input_;
    LibAv::Owned<AVFormatContext> container_;
};

/// Takes what the library writes.
class MemoryOutput {
  public:
    MemoryOutput() { LibAv::checked(ffmpeg().avio_open_dyn_buf(&context_)); }
    MemoryOutput(const MemoryOutput&) = delete;
    MemoryOutput& operator=(const MemoryOutput&) = delete;
    ~MemoryOutput() {
        uint8_t* bytes = nullptr;
        ffmpeg().avio_close_dyn_buf(context_, &bytes);
        ffmpeg().av_free(bytes);
    }

    AVIOContext* context() const { return context_; }
    QByteArrayView content() const {
        uint8_t* bytes = nullptr;
        const int size = ffmpeg().avio_get_dyn_buf(context_, &bytes);
        return {bytes, size};
    }

  private:
    AVIOContext* context_ = nullptr;
};

/// Players refuse a file that breaks off in the head of a piece. This needs no room on the disk.
void removeBrokenEnd(const QString& path) {
    const InputFile file(path);
    const Parts parts = partsOf(file.readAll(file.size()));
    if (parts.hasHeader && parts.isInPieces && parts.endOfSound > 0 && parts.endOfSound < file.size()) {
        QFile::resize(path, parts.endOfSound);
    }
}

}  // namespace

void sealAudioFile(const QString& path, const StopCheck& check) {
    const InputFile file(path);
    const QByteArray content = file.readAll(file.size());
    const Parts parts = partsOf(content);
    if (parts.hasHeader && parts.endOfSound > 0 && !parts.isInPieces) return;
    Reader reader(QByteArrayView(content).first(parts.endOfSound));

    const LibAv::Owned<AVFormatContext> container = LibAv::newM4a();
    const MemoryOutput output;
    container->pb = output.context();
    AVStream* const stream = ffmpeg().avformat_new_stream(container.get(), nullptr);
    LibAv::checked(ffmpeg().avcodec_parameters_copy(stream->codecpar, reader.stream().codecpar));
    LibAv::checked(ffmpeg().avformat_write_header(container.get(), nullptr));

    const LibAv::Owned<AVPacket> packet(ffmpeg().av_packet_alloc());
    while (reader.read(packet.get())) {
        check();
        ffmpeg().av_packet_rescale_ts(packet.get(), reader.stream().time_base, stream->time_base);
        LibAv::checked(ffmpeg().av_write_frame(container.get(), packet.get()));
        ffmpeg().av_packet_unref(packet.get());
    }
    LibAv::checked(ffmpeg().av_write_trailer(container.get()));
    Files::write(path, output.content());
}

bool sealAudioFileIfPossible(const QString& path, const StopCheck& check) {
    try {
        sealAudioFile(path, check);
        return true;
    } catch (const FileError& error) {
        if (error.kind() != FileError::Kind::system) throw;
        ignoringErrors([&] { removeBrokenEnd(path); });
        return false;
    }
}
