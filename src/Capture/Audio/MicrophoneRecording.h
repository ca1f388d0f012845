#pragma once

#include "Capture/Audio/LivePcmStream.h"
#include "Capture/Audio/LoudspeakerTimes.h"
#include "Capture/Audio/SoundGaps.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Microphone.h"

#include <QObject>

#include <atomic>
#include <deque>
#include <stop_token>

/// The way of the microphone's sound into a file. begin() and listen() block and are for a background thread; the rest
/// is for any thread. So are the signals, which come from the thread that notices.
///
/// While the session is locked there is silence. That it is, the desktop tells some moments late: so sound waits that
/// long before it is written, and a listener hears it only then.
///
/// It gets no events, so whichever thread uses it last may delete it.
class MicrophoneRecording final : public QObject {
    Q_OBJECT

  public:
    /// What comes after `limit` is heard but not written. `listener` may be null.
    MicrophoneRecording(QString path, std::chrono::milliseconds limit, std::shared_ptr<LivePcmStream> listener);

    /// Opens the microphone and, once it sends something, the file. Returns the moment of the first sound.
    /// Throws when there is nothing to record or no file to write, and a CancelledError after seal().
    std::chrono::steady_clock::time_point begin(const OpenMicrophone& open);
    /// Records until seal(), which ends it with a CancelledError. Throws MicrophoneError when the microphone is lost.
    /// Sound that a stall has cost becomes silence, so that what follows stays in time.
    void listen();

    /// Completes the file: when this returns, nothing more is written. Harmless when called again.
    void seal();
    bool isSealed() const { return stop_.stop_requested(); }

    /// Whether the microphone has delivered anything but silence.
    bool hasHeardSound() const { return hasHeardSound_; }
    /// Whether other programs have played sound meanwhile that may be taken for the user's words.
    bool mayHoldLoudspeakers() const { return mayHoldLoudspeakers_; }

  Q_SIGNALS:
    /// How loud the last piece was, from 0 to 1.
    void heard(float level);
    /// Sound could not be written. Emitted for the first time only; the recording goes on.
    void writingFailed(const std::exception_ptr& reason);
    /// The listener was too slow, and its stream has ended for that.
    void listenerLost();
    /// What other programs play may be in the recording.
    void loudspeakersChanged(const LoudspeakerTimes::Change& change);

  private:
    struct Piece {
        PcmBuffer sound;
        std::chrono::steady_clock::time_point begin, arrival;  ///< spoken between these
    };
    /// What has gone wrong for the first time.
    struct Trouble {
        std::exception_ptr failure;
        bool hasLostListener = false;
    };

    void take(PcmBuffer sound);
    void write(Piece piece);
    Trouble writeWaiting(std::chrono::nanoseconds rest);
    void tellOf(const Trouble& trouble);
    void writeSilence(std::chrono::nanoseconds duration, const PcmBuffer& format);
    void noteLoudspeakers(const Piece& piece);
    template <std::invocable Write>
    std::exception_ptr firstFailureOf(Write write);

    const QString path_;
    const std::chrono::milliseconds limit_;
    const std::shared_ptr<LivePcmStream> listener_;
    std::stop_source stop_;
    std::unique_ptr<Microphone> microphone_;
    std::optional<SoundGaps> gaps_;
    LoudspeakerTimes loudspeakers_;
    std::atomic<bool> hasHeardSound_ = false;
    std::atomic<bool> mayHoldLoudspeakers_ = false;

    std::mutex lock_;  ///< guards the rest
    std::optional<AudioFileWriter> file_;
    std::deque<Piece> waiting_;
    std::size_t room_ = 0;  ///< how many samples may still be written
    bool hasFailed_ = false;
};
