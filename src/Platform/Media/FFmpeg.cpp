#include "Platform/Media/FFmpeg.h"

const FFmpeg& ffmpeg() {
    static const FFmpeg functions;
    return functions;
}
