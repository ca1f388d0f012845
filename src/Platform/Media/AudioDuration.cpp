#include "Platform/Media/AudioDuration.h"

#include "Platform/Media/FFmpeg.h"
#include "Platform/Media/LibAv.h"

std::optional<std::chrono::microseconds> audioDuration(const QString& path) {
    const LibAv::Owned<AVFormatContext> file = LibAv::openSound(path);
    LibAv::checked(ffmpeg().av_find_best_stream(file.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0));
    static_assert(AV_TIME_BASE == std::micro::den);
    if (file->duration >= 0) return std::chrono::microseconds(file->duration);

    // The library has no duration for an empty recording.
    const LibAv::Owned<AVPacket> packet(ffmpeg().av_packet_alloc());
    if (ffmpeg().av_read_frame(file.get(), packet.get()) == AVERROR_EOF) return std::chrono::microseconds(0);
    return std::nullopt;
}

std::optional<std::chrono::microseconds> audioDuration(const InputFile& file, qint64 offset, qint64 byteSize) {
    // By its descriptor, so that it is the checked file that is read.
    return audioDuration(QStringLiteral("subfile,,start,%1,end,%2,,:/proc/self/fd/%3")
                             .arg(offset)
                             .arg(offset + byteSize)
                             .arg(file.descriptor()));
}
