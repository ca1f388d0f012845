#pragma once

#include "Core/Protocols/PcmStream.h"
#include "Platform/Media/LibAv.h"

/// Turns live sound into samples of one channel with another rate, without a seam between its pieces. The format may
/// change in between.
class MonoConverter {
  public:
    explicit MonoConverter(int wantedRate) : wantedRate_(wantedRate) {}

    /// Throws AudioFileError when that is impossible.
    std::vector<float> convert(const PcmBuffer& sound);

  private:
    int wantedRate_;
    int sampleRate_ = 0;
    int channelCount_ = 0;
    LibAv::Owned<SwrContext> context_;
};
