#pragma once

#include "Core/StopCheck.h"
#include "Platform/Media/LibAv.h"

#include <vector>

struct AVStream;

/// Reads parts of the sound in a file as plain samples. For one thread at a time.
///
/// Positions count the file's own moments of sound, `sampleRate` of which make a second, from the first one that is
/// played.
class AudioFileReader {
  public:
    /// Throws AudioFileError when there is no sound in the file that could be played.
    explicit AudioFileReader(const QString& path);

    int sampleRate() const;
    /// How many moments of sound there are.
    qint64 length() const;

    /// The moments from `start` to before `end` as one channel with another rate; less where the file ends. Throws
    /// AudioFileError for damaged sound, and what `check` throws.
    std::vector<float> read(qint64 start, qint64 end, int wantedRate, const StopCheck& check = {});

  private:
    void seekBefore(qint64 position);
    /// The next moments of sound, or null at the end.
    const AVFrame* nextFrame();
    qint64 positionOf(const AVFrame& frame) const;

    LibAv::Owned<AVFormatContext> file_;
    AVStream* stream_ = nullptr;
    LibAv::Owned<AVCodecContext> decoder_;
    LibAv::Owned<AVPacket> packet_;
    LibAv::Owned<AVFrame> frame_;
};
