#pragma once

#include "Core/Time/Clock.h"
#include "UI/Companion/MotionPlayback/OrvelDecodedFrameStore.h"
#include "UI/Companion/MotionPlayback/OrvelFrameTimeline.h"
#include "UI/Companion/MotionPlayback/OrvelPlaybackClock.h"

#include <QObject>

/// Plays one sequence: tells which picture is on, and has the next ones decoded in time. It wakes once for each picture
/// and never while something holds it. When a picture isn't ready its time stands still, so that no part of the
/// animation is lost. For the interface thread.
class OrvelFramePlayer final : public QObject {
    Q_OBJECT

  public:
    using PauseReason = OrvelPlaybackClock::PauseReason;

    /// The picture that is on.
    struct Shown {
        int index = 0;  ///< the number of frames for the terminal one, -1 for the fallback
        OrvelFrameSequence::Frame frame;
        OrvelDecodedFrameStore::Frame decoded;
    };

    /// Since the last load.
    struct Metrics {
        int submissions = 0;
        int skippedSourceFrames = 0;  ///< for which there was no time
        int bufferWaits = 0;          ///< for pictures that weren't ready
        QStringList resourceFailures;
    };

    OrvelFramePlayer(Clock& clock, OrvelDecodedFrameStore& store);

    /// Shows the first picture and waits for `togglePlayback`. Throws ValidationError, and then nothing has changed.
    void load(OrvelFrameSequence sequence, const QString& root, int maximumDimension);
    void togglePlayback();
    /// So many pictures on, and pauses.
    void step(int delta);
    /// Forgets the sequence and all pictures.
    void stop();

    void pause(PauseReason reason);
    void resume(PauseReason reason);
    bool isPaused(PauseReason reason) const { return clock_.reasons.contains(reason); }
    void setPaused(PauseReason reason, bool isPaused) { isPaused ? pause(reason) : resume(reason); }
    /// With reduced motion, the first picture stays.
    void setReducesMotion(bool reducesMotion);

    /// Without an end: never completed.
    bool loops = false;

    /// Both are null when there is none.
    const OrvelFrameSequence* sequence() const { return sequence_.get(); }
    const Shown* shown() const { return shown_.get(); }
    const Metrics& metrics() const { return metrics_; }

  Q_SIGNALS:
    void shownChanged();
    /// The terminal picture has been reached; once for each load.
    void completed();
    /// A picture could not be shown, and the sequence has stopped.
    void resourceFailed(const QString& text);

  private:
    double now() const;
    int frameCount() const { return static_cast<int>(sequence_->frames.size()); }
    const OrvelFrameSequence::Frame& frameAt(int index) const;
    void rewind(double time);
    void endWork();
    void synchronize();
    Async<> play();
    void showDueFrame();
    Async<> showWhenReady(int index);
    Async<> prefetch(int after);
    Async<OrvelDecodedFrameStore::Frame> decoded(int index);
    void request(int index);
    void show(int index, OrvelDecodedFrameStore::Frame decoded);

    Clock& time_;
    OrvelDecodedFrameStore& store_;
    std::unique_ptr<const OrvelFrameSequence> sequence_;
    QString root_;
    int decodeDimension_ = 0;
    OrvelFrameTimeline timeline_;
    OrvelPlaybackClock clock_;
    std::unique_ptr<const Shown> shown_;
    bool isCompletionDelivered_ = false;
    Metrics metrics_;
    AsyncScope playing_, loading_, prefetching_, completing_;  // last, so that the work ends before the members it uses
};
