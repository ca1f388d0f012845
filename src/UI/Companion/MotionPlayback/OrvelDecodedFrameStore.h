#pragma once

#include "Core/Async/AsyncScope.h"
#include "UI/Companion/MotionPlayback/OrvelDecodedFrame.h"
#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <set>

class InputFile;

/// Decodes the pictures of sequences, one at a time and beside the interface thread, and keeps them within a budget of
/// memory; the one that was not used for the longest time goes first. Every file is checked before it is decoded. For
/// the interface thread.
class OrvelDecodedFrameStore final {
  public:
    using Frame = std::shared_ptr<const OrvelDecodedFrame>;

    enum class Fault { unsafePath, mismatchedHash, invalidImage, budgetExceeded, oversizedInput };
    using StoreError = CaseError<Fault>;

    struct Metrics {
        qint64 residentBytes = 0;
        qint64 reservedBytes = 0;  ///< for the picture that is being decoded
        qint64 peakAccountedBytes = 0;
        qint64 decodes = 0;
        qint64 hits = 0;
        qint64 failures = 0;
    };

    explicit OrvelDecodedFrameStore(qint64 budget) : budget_(budget) {}

    static QString key(const OrvelFrameSequence::Resource& resource, int maximumDimension);

    /// Null when it is not here.
    Frame cached(const QString& key);

    /// The picture, its longer side no longer than this. Throws StoreError or FileError. Whoever stops waiting doesn't
    /// stop the decoding: the picture is then kept for the next one.
    Async<Frame> load(OrvelFrameSequence::Resource resource, QString root, int maximumDimension);

    /// These stay whatever happens. Replaces the ones before.
    void setPinned(std::set<QString> keys) { pinned_ = std::move(keys); }
    void purgeUnpinned();

    const Metrics& metrics() const { return metrics_; }

  private:
    struct Entry {
        Frame frame;
        quint64 access = 0;  ///< higher for a later use
    };

    Async<Frame> decode(std::shared_ptr<const InputFile> file, OrvelFrameSequence::Resource resource,
                        int maximumDimension);
    void makeRoom(qint64 bytes);
    void remove(std::map<QString, Entry>::iterator entry);
    void notePeak();

    const qint64 budget_;
    Metrics metrics_;
    std::map<QString, Entry> entries_;
    quint64 access_ = 0;
    std::set<QString> pinned_;
    AsyncScope decoding_;  // last, so that the work ends before the members it uses
};
template <>
struct RawValues<OrvelDecodedFrameStore::Fault> {
    static constexpr std::array texts{"unsafePath", "mismatchedHash", "invalidImage", "budgetExceeded",
                                      "oversizedInput"};
};
