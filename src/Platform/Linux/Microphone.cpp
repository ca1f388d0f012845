#include "Platform/Microphone.h"

#include "Core/Text/AppText.h"
#include "Platform/Linux/Loudspeakers.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <optional>

namespace {

using Pulse::Owned;

/// By this piece the recording knows when it began. Sound servers may hand out longer ones before their time is over:
/// then words would seem to be spoken earlier than they were.
constexpr int momentsInFirstPiece = 2048;
/// Each piece wakes several threads and the sound server: not more often than anybody sees a level change.
constexpr int momentsInPiece = 4096;
/// Silence arrives as zeros, so nothing at all means trouble. A headset that changes its mode takes less time.
constexpr std::chrono::seconds patience(5);

/// The sound server's own words are English, and for programmers.
QString reason(int code) {
    switch (code) {
        case PA_ERR_KILLED:
        case PA_ERR_NOENTITY:
            return AppText::bilingual(u"麦克风已断开。", u"The microphone was disconnected.");
        case PA_ERR_TIMEOUT:
            return AppText::bilingual(u"麦克风没有传来声音。", u"The microphone sends no sound.");
        case PA_ERR_CONNECTIONREFUSED:
        case PA_ERR_CONNECTIONTERMINATED:
            return AppText::bilingual(u"系统的声音服务已停止。", u"The system's sound service has stopped.");
        default:
            return AppText::bilingual(u"无法使用麦克风。", u"The microphone can't be used.");
    }
}

MicrophoneError failure(int code) { return {reason(code), code}; }

/// Speaks with the sound server by itself: Qt's audio source keeps still about a lost microphone, and finds none any
/// more once the server was restarted.
class PulseMicrophone final : public Microphone {
  public:
    explicit PulseMicrophone(const std::stop_token& stop)
        : loop_(pa_mainloop_new()), server_(pa_context_new(pa_mainloop_get_api(loop_.get()), "Pemble")) {
        pa_context_connect(server_.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr);
        waitUntil(stop, [this] { return pa_context_get_state(server_.get()) == PA_CONTEXT_READY; });
    }

    /// False when the user has no microphone.
    bool listen(const std::stop_token& stop) {
        const std::optional<Source> source = microphoneNamed("@DEFAULT_SOURCE@", stop);
        if (!source) return false;

        // More than this no voice needs and no sound file takes; the server converts.
        format_ = {.format = PA_SAMPLE_FLOAT32NE,
                   .rate = std::min(source->format.rate, 48'000u),
                   .channels = std::min<uint8_t>(source->format.channels, 2)};
        const pa_buffer_attr buffer = bufferForPieces();
        // What the loudspeakers play shall not be recorded, if the server can take it away.
        const Owned<pa_proplist> wishes(pa_proplist_new());
        pa_proplist_sets(wishes.get(), PA_PROP_FILTER_WANT, "echo-cancel");
        stream_.reset(pa_stream_new_with_proplist(server_.get(), "Narration", &format_, nullptr, wishes.get()));
        pa_stream_set_moved_callback(
            stream_.get(), [](pa_stream*, void* hasMoved) { *static_cast<bool*>(hasMoved) = true; }, &hasMoved_);
        pa_stream_connect_record(stream_.get(), source->name.c_str(), &buffer, PA_STREAM_ADJUST_LATENCY);
        waitUntil(stop, [this] { return pa_stream_get_state(stream_.get()) == PA_STREAM_READY; });
        loudspeakers_.emplace(server_.get());
        return true;
    }

    bool isConnected(const std::stop_token& stop) { return microphoneNamed("@DEFAULT_SOURCE@", stop).has_value(); }

    void awaitChange(bool wasConnected, const std::stop_token& stop) {
        bool isNew = false;
        const auto note = [](pa_context*, pa_subscription_event_type_t, uint32_t, void* isNew) {
            *static_cast<bool*>(isNew) = true;
        };
        pa_context_set_subscribe_callback(server_.get(), note, &isNew);
        constexpr auto changes = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SOURCE | PA_SUBSCRIPTION_MASK_SERVER);
        const Owned<pa_operation> subscription(pa_context_subscribe(server_.get(), changes, nullptr, nullptr));
        while (isConnected(stop) == wasConnected) {
            waitUntil(stop, [&] { return std::exchange(isNew, false); }, std::nullopt);
        }
    }

    PcmBuffer read(const std::stop_token& stop) override {
        const std::size_t size = std::size_t(moments_) * format_.channels;
        const auto hasPiece = [&] {
            if (!hasMoved_) takeArrived();
            return hasMoved_ || arrived_.size() >= size;
        };
        for (waitUntil(stop, hasPiece); hasMoved_; waitUntil(stop, hasPiece)) requireMicrophone(stop);
        const auto end = arrived_.begin() + static_cast<std::ptrdiff_t>(size);
        PcmBuffer piece{
            .sampleRate = int(format_.rate), .channelCount = format_.channels, .samples = {arrived_.begin(), end}};
        arrived_.erase(arrived_.begin(), end);
        if (std::exchange(moments_, momentsInPiece) != momentsInPiece) {
            const pa_buffer_attr buffer = bufferForPieces();
            const Owned<pa_operation> change(pa_stream_set_buffer_attr(stream_.get(), &buffer, nullptr, nullptr));
        }
        return piece;
    }

    bool hasHeardLoudspeakers() override { return loudspeakers_->haveSounded(); }

  private:
    struct Source {
        std::string name;
        pa_sample_spec format{};
    };

    pa_buffer_attr bufferForPieces() const {
        constexpr auto any = static_cast<uint32_t>(-1);
        return {.maxlength = any,
                .tlength = any,
                .prebuf = any,
                .minreq = any,
                .fragsize = static_cast<uint32_t>(moments_) * static_cast<uint32_t>(pa_frame_size(&format_))};
    }

    /// Nothing for a source that is no microphone: without one, the server offers what the speakers play.
    std::optional<Source> microphoneNamed(const char* name, const std::stop_token& stop) {
        struct Answer {
            bool isComplete = false;
            std::optional<Source> source;
        } answer;
        const auto take = [](pa_context*, const pa_source_info* source, int end, void* answer) {
            auto& [isComplete, microphone] = *static_cast<Answer*>(answer);
            isComplete = end != 0;
            if (isComplete || source->monitor_of_sink != PA_INVALID_INDEX) return;
            microphone = {source->name, source->sample_spec};
        };
        const Owned<pa_operation> question(pa_context_get_source_info_by_name(server_.get(), name, take, &answer));
        waitUntil(stop, [&] { return answer.isComplete; });
        return answer.source;
    }

    /// When a microphone is pulled out, the server moves the stream to another source, whatever that is.
    void requireMicrophone(const std::stop_token& stop) {
        hasMoved_ = false;
        if (!microphoneNamed(pa_stream_get_device_name(stream_.get()), stop)) throw failure(PA_ERR_NOENTITY);
    }

    void takeArrived() {
        const void* data = nullptr;
        std::size_t size = 0;
        while (pa_stream_peek(stream_.get(), &data, &size) == 0 && size > 0) {
            const std::size_t count = size / sizeof(float);
            if (data) {
                const auto* const samples = static_cast<const float*>(data);
                arrived_.insert(arrived_.end(), samples, samples + count);
            } else {
                arrived_.insert(arrived_.end(), count, 0.0f);  // lost sound, whose time has passed all the same
            }
            pa_stream_drop(stream_.get());
        }
    }

    template <std::predicate Condition>
    void waitUntil(const std::stop_token& stop, Condition isMet, std::optional<std::chrono::seconds> limit = patience) {
        using namespace std::chrono;
        const auto end = limit ? steady_clock::now() + *limit : steady_clock::time_point::max();
        const std::stop_callback wakeUp(stop, [this] { pa_mainloop_wakeup(loop_.get()); });
        while (!isMet()) {
            if (stop.stop_requested()) throw CancelledError();
            const bool isAlive = PA_CONTEXT_IS_GOOD(pa_context_get_state(server_.get())) &&
                                 (!stream_ || PA_STREAM_IS_GOOD(pa_stream_get_state(stream_.get())));
            if (!isAlive) throw failure(pa_context_errno(server_.get()));
            const auto left = std::max(duration_cast<microseconds>(end - steady_clock::now()), microseconds(0));
            constexpr int forEver = -1;
            if (pa_mainloop_prepare(loop_.get(), limit ? static_cast<int>(left.count()) : forEver) < 0 ||
                pa_mainloop_poll(loop_.get()) < 0) {
                throw failure(PA_ERR_INTERNAL);
            }
            const int events = pa_mainloop_dispatch(loop_.get());
            if (events < 0) throw failure(PA_ERR_INTERNAL);
            // A computer that stood still, for lack of memory perhaps, has first to take what came meanwhile.
            if (events == 0 && left == microseconds(0)) throw failure(PA_ERR_TIMEOUT);
        }
    }

    Owned<pa_mainloop> loop_;
    Owned<pa_context> server_;
    Owned<pa_stream> stream_;
    std::optional<Loudspeakers> loudspeakers_;
    bool hasMoved_ = false;  ///< to a source that was not looked at yet
    pa_sample_spec format_{};
    int moments_ = momentsInFirstPiece;  ///< in the next piece
    std::vector<float> arrived_;
};

}  // namespace

std::unique_ptr<Microphone> Microphone::openDefault(const std::stop_token& stop) {
    auto microphone = std::make_unique<PulseMicrophone>(stop);
    if (!microphone->listen(stop)) return nullptr;
    return microphone;
}

bool Microphone::isConnected(const std::stop_token& stop) {
    try {
        return PulseMicrophone(stop).isConnected(stop);
    } catch (const MicrophoneError&) {
        return false;
    }
}

void Microphone::keepAwake(const std::stop_token& stop) {
    try {
        const auto microphone = openDefault(stop);
        while (microphone) microphone->read(stop);
    } catch (const MicrophoneError&) {
        return;  // whoever needs it will be told
    }
}

void Microphone::awaitChange(bool wasConnected, const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any pause;
    while (true) {
        try {
            return PulseMicrophone(stop).awaitChange(wasConnected, stop);
        } catch (const MicrophoneError&) {
            if (wasConnected) return;
        }
        // Nobody tells when a sound server begins.
        pause.wait_for(lock, stop, std::chrono::seconds(2), [] { return false; });
        if (stop.stop_requested()) throw CancelledError();
    }
}
