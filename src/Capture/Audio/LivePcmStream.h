#pragma once

#include "Core/Async/Promise.h"
#include "Core/Protocols/PcmStream.h"

#include <deque>
#include <mutex>

/// Hands the microphone's sound from the thread that records it to an engine that transcribes it meanwhile.
///
/// The engine may fall 24 pieces behind. Then the stream ends, since the engine must never hear sound with a hole.
class LivePcmStream final : public PcmStream {
  public:
    Async<std::optional<PcmBuffer>> next() override;

    /// False when the engine is too far behind and the stream ends for that. Once it has ended, nothing happens.
    bool offer(PcmBuffer sound);
    /// The engine still gets what is waiting.
    void finish();

  private:
    std::mutex lock_;
    std::deque<PcmBuffer> waiting_;
    bool hasEnded_ = false;
    Promise<> change_;  ///< what the engine waits for
};
