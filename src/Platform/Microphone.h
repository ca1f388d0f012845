#pragma once

#include "Core/Error.h"
#include "Core/Protocols/PcmStream.h"

#include <functional>
#include <memory>
#include <stop_token>

/// The microphone can't be heard, or no longer.
class MicrophoneError final : public Error {
  public:
    MicrophoneError(const QString& message, int code) : Error(message), code_(code) {}

    /// The sound server's number for the reason.
    int code() const { return code_; }

  private:
    int code_;
};

/// A microphone that listens. An interface, so that tests can speak without one.
///
/// Its functions block: they are for a background thread, and end with a CancelledError once a stop is requested.
class Microphone {
  public:
    /// The one that the user has chosen in the sound settings; null when there is none. Throws MicrophoneError.
    static std::unique_ptr<Microphone> openDefault(const std::stop_token& stop);

    /// Whether `openDefault` would find one; nobody listens for that.
    static bool isConnected(const std::stop_token& stop);

    /// Returns once that is no longer so, when a headset was plugged in or out, or the sound server has ended.
    static void awaitChange(bool wasConnected, const std::stop_token& stop);

    /// Listens and forgets what it hears. Some microphones need a second or two until they send the first sound, and
    /// another one who opens them meanwhile is spared that. Returns early when there is none.
    static void keepAwake(const std::stop_token& stop);

    virtual ~Microphone() = default;

    /// The next piece of sound, about a twentieth of a second long. All pieces have the same format.
    /// Throws MicrophoneError when the microphone is gone or sends nothing for some seconds.
    virtual PcmBuffer read(const std::stop_token& stop) = 0;

    /// Whether other programs have played sound through loudspeakers since this was asked last, so that it may be in
    /// what was read.
    virtual bool hasHeardLoudspeakers() = 0;
};

using OpenMicrophone = std::function<std::unique_ptr<Microphone>(const std::stop_token&)>;
