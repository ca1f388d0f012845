#pragma once

#include "Core/Files/GrowingFile.h"
#include "Platform/Media/LibAv.h"

#include <span>

/// Writes sound into an M4A file while it comes in. For one thread at a time.
///
/// The file can be played at any moment, also after the program was killed: only the last second or so is missing.
/// Such a file consists of many pieces, which not every player likes; sealAudioFile makes an ordinary one of it.
class AudioFileWriter {
  public:
    /// Creates the file, for its owner alone. Throws FileError, or AudioFileError for a format that can't be written.
    AudioFileWriter(const QString& path, int sampleRate, int channelCount);
    AudioFileWriter(const AudioFileWriter&) = delete;
    AudioFileWriter& operator=(const AudioFileWriter&) = delete;

    /// Sound as in a PcmBuffer. After a FileError nothing is lost yet: what had no room is tried again the next time.
    void write(std::span<const float> samples);
    /// Writes what is still on its way. Call it once, after the last sound.
    void finish();

  private:
    void encodeFrame();
    void encode(const AVFrame* frame);
    void flush();

    GrowingFile file_;
    QByteArray written_;  ///< on its way from the container to the file
    LibAv::Owned<AVIOContext> output_;
    LibAv::Owned<AVFormatContext> container_;
    LibAv::Owned<AVCodecContext> encoder_;
    LibAv::Owned<AVPacket> packet_;
    LibAv::Owned<AVFrame> frame_;
    int filled_ = 0;       ///< moments of sound in the frame
    qint64 position_ = 0;  ///< and before it
};
