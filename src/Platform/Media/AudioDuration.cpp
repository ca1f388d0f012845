#include "Platform/Media/AudioDuration.h"

#include "Platform/Media/LibAv.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/dict.h>
}

#include <QFile>
#include <QScopeGuard>

std::optional<std::chrono::microseconds> audioDuration(const QString& path) {
    AVDictionary* options = nullptr;
    const auto freeOptions = qScopeGuard([&options] { av_dict_free(&options); });
    // Other formats, such as play lists, would make the library open the files that they name.
    av_dict_set(&options, "format_whitelist", "aac,ac3,aiff,amr,caf,flac,matroska,mov,mp3,ogg,wav", 0);

    AVFormatContext* opened = nullptr;
    LibAv::checked(avformat_open_input(&opened, QFile::encodeName(path).constData(), nullptr, &options));
    const LibAv::Owned<AVFormatContext> file(opened);
    LibAv::checked(avformat_find_stream_info(file.get(), nullptr));
    LibAv::checked(av_find_best_stream(file.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0));
    static_assert(AV_TIME_BASE == std::micro::den);
    if (file->duration >= 0) return std::chrono::microseconds(file->duration);

    // The library has no duration for an empty recording.
    const LibAv::Owned<AVPacket> packet(av_packet_alloc());
    if (av_read_frame(file.get(), packet.get()) == AVERROR_EOF) return std::chrono::microseconds(0);
    return std::nullopt;
}
