#pragma once

#include "Platform/Linux/Pulse.h"

#include <map>
#include <string>

/// Notices when other programs play sound that a microphone in the room may hear. What is silent, muted or played
/// through headphones does not count. It works while the main loop of the connection runs.
class Loudspeakers {
  public:
    /// `server` is connected and outlives this object.
    explicit Loudspeakers(pa_context* server);
    Loudspeakers(const Loudspeakers&) = delete;
    Loudspeakers& operator=(const Loudspeakers&) = delete;
    ~Loudspeakers() { pa_context_set_subscribe_callback(server_, nullptr, nullptr); }

    /// Whether there was such a sound since the last time that this was asked.
    bool haveSounded() { return std::exchange(haveSounded_, false); }

  private:
    /// Tells how loud one program plays.
    struct Meter {
        std::string source;
        Pulse::Owned<pa_stream> stream;
    };

    void look();
    void take(const pa_sink_info& device);
    void take(const pa_sink_input_info& sound);
    void followSounds();
    Pulse::Owned<pa_stream> listenTo(uint32_t sound, const std::string& source);

    pa_context* const server_;
    std::map<uint32_t, std::string> loudspeakers_;  ///< with the source where each can be listened to
    std::map<uint32_t, std::string> sounds_;        ///< that are being looked at, with the same
    std::map<uint32_t, Meter> meters_;              ///< by the number of the sound
    bool haveSounded_ = false;
};
