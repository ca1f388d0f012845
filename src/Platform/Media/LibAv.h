#pragma once

#include <QString>

extern "C" {
#include <libavutil/samplefmt.h>
}

#include <memory>
#include <vector>

struct AVChannelLayout;
struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwrContext;

/// What the classes of this folder need to call FFmpeg's libraries.
namespace LibAv {

struct Release {
    void operator()(AVCodecContext* context) const noexcept;
    void operator()(AVFormatContext* context) const noexcept;
    void operator()(AVFrame* frame) const noexcept;
    void operator()(AVIOContext* context) const noexcept;
    void operator()(AVPacket* packet) const noexcept;
    void operator()(SwrContext* context) const noexcept;
};
template <typename Object>
using Owned = std::unique_ptr<Object, Release>;

/// Passes on what a call has returned; throws AudioFileError when that is an error.
int checked(int result);

/// A sound file from anywhere, open for reading. Throws AudioFileError when it is none.
Owned<AVFormatContext> openSound(const QString& path);

/// Turns sound into samples of one channel with another rate.
Owned<SwrContext> newMonoConverter(AVChannelLayout& channels, AVSampleFormat format, int sampleRate, int wantedRate);
/// Appends what comes out of it for so many moments of sound; for none, what is still on its way.
void appendMono(SwrContext& converter, const uint8_t** planes, int count, std::vector<float>& samples);

/// An M4A file that has no content yet, and no place to go.
Owned<AVFormatContext> newM4a();

}  // namespace LibAv
