#pragma once

#include <memory>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;

/// What the classes of this folder need to call FFmpeg's libraries.
namespace LibAv {

struct Release {
    void operator()(AVCodecContext* context) const noexcept;
    void operator()(AVFormatContext* context) const noexcept;
    void operator()(AVFrame* frame) const noexcept;
    void operator()(AVIOContext* context) const noexcept;
    void operator()(AVPacket* packet) const noexcept;
};
template <typename Object>
using Owned = std::unique_ptr<Object, Release>;

/// Passes on what a call has returned; throws AudioFileError when that is an error.
int checked(int result);

/// An M4A file that has no content yet, and no place to go.
Owned<AVFormatContext> newM4a();

}  // namespace LibAv
