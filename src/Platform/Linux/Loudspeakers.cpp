#include "Platform/Linux/Loudspeakers.h"

#include <QtGlobal>

#include <algorithm>
#include <span>
#include <string_view>
#include <unistd.h>

namespace {

/// Quieter than this nobody hears anything.
constexpr float audible = 0.001f;

/// Whether the sound of a device stays at the user's ears.
bool isWorn(const pa_sink_info& device) {
    const char* const form = pa_proplist_gets(device.proplist, PA_PROP_DEVICE_FORM_FACTOR);
    const auto isForm = [form](std::string_view name) { return form && form == name; };
    if (isForm("headphone") || isForm("headset") || isForm("handset")) return true;
    if (!device.active_port) return false;
    const auto port = static_cast<pa_device_port_type_t>(device.active_port->type);
    return port == PA_DEVICE_PORT_TYPE_HEADPHONES || port == PA_DEVICE_PORT_TYPE_HEADSET ||
           port == PA_DEVICE_PORT_TYPE_EARPIECE || port == PA_DEVICE_PORT_TYPE_HANDSET;
}

bool isOurs(const pa_sink_input_info& sound) {
    const char* const process = pa_proplist_gets(sound.proplist, PA_PROP_APPLICATION_PROCESS_ID);
    return process && process == std::to_string(getpid());
}

/// Lets the server answer whenever it does.
void ask(pa_operation* question) {
    if (question) pa_operation_unref(question);
}

}  // namespace

Loudspeakers::Loudspeakers(pa_context* server) : server_(server) {
    const auto look = [](pa_context*, pa_subscription_event_type_t, uint32_t, void* self) {
        static_cast<Loudspeakers*>(self)->look();
    };
    pa_context_set_subscribe_callback(server_, look, this);
    constexpr auto changes = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SINK | PA_SUBSCRIPTION_MASK_SINK_INPUT);
    ask(pa_context_subscribe(server_, changes, nullptr, nullptr));
    this->look();
}

/// The server answers in the order of the questions.
void Loudspeakers::look() {
    const auto takeDevice = [](pa_context*, const pa_sink_info* device, int end, void* self) {
        if (end == 0) static_cast<Loudspeakers*>(self)->take(*device);
    };
    const auto takeSound = [](pa_context*, const pa_sink_input_info* sound, int end, void* self) {
        if (end == 0) {
            static_cast<Loudspeakers*>(self)->take(*sound);
        } else {
            static_cast<Loudspeakers*>(self)->followSounds();
        }
    };
    ask(pa_context_get_sink_info_list(server_, takeDevice, this));
    ask(pa_context_get_sink_input_info_list(server_, takeSound, this));
}

void Loudspeakers::take(const pa_sink_info& device) {
    if (device.mute || pa_cvolume_is_muted(&device.volume) || isWorn(device)) {
        loudspeakers_.erase(device.index);
    } else {
        loudspeakers_[device.index] = device.monitor_source_name;
    }
}

void Loudspeakers::take(const pa_sink_input_info& sound) {
    const auto device = loudspeakers_.find(sound.sink);
    const bool isSilent = sound.corked || sound.mute || pa_cvolume_is_muted(&sound.volume);
    if (device != loudspeakers_.end() && !isSilent && !isOurs(sound)) sounds_.emplace(sound.index, device->second);
}

void Loudspeakers::followSounds() {
    const auto sounds = std::exchange(sounds_, {});
    std::erase_if(meters_, [&](const auto& entry) {
        const auto& [sound, meter] = entry;
        const auto now = sounds.find(sound);
        return now == sounds.end() || now->second != meter.source ||
               !PA_STREAM_IS_GOOD(pa_stream_get_state(meter.stream.get()));
    });
    for (const auto& [sound, source] : sounds) {
        if (!meters_.contains(sound)) meters_.emplace(sound, Meter{source, listenTo(sound, source)});
    }
}

/// The server sends nothing but how loud the sound is, some times a second.
Pulse::Owned<pa_stream> Loudspeakers::listenTo(uint32_t sound, const std::string& source) {
    constexpr pa_sample_spec peaks{.format = PA_SAMPLE_FLOAT32NE, .rate = 25, .channels = 1};
    constexpr auto any = static_cast<uint32_t>(-1);
    constexpr pa_buffer_attr buffer{
        .maxlength = any, .tlength = any, .prebuf = any, .minreq = any, .fragsize = sizeof(float)};
    Pulse::Owned<pa_stream> meter(pa_stream_new(server_, "Loudspeakers", &peaks, nullptr));
    const auto read = [](pa_stream* meter, std::size_t, void* haveSounded) {
        const void* data = nullptr;
        std::size_t size = 0;
        while (pa_stream_peek(meter, &data, &size) == 0 && size > 0) {
            const std::span loudness(static_cast<const float*>(data), data ? size / sizeof(float) : 0);
            if (std::ranges::any_of(loudness, [](float peak) { return peak > audible; })) {
                *static_cast<bool*>(haveSounded) = true;
            }
            pa_stream_drop(meter);
        }
    };
    pa_stream_set_read_callback(meter.get(), read, &haveSounded_);
    pa_stream_set_monitor_stream(meter.get(), sound);
    pa_stream_connect_record(meter.get(), source.c_str(), &buffer,
                             pa_stream_flags_t(PA_STREAM_DONT_MOVE | PA_STREAM_PEAK_DETECT | PA_STREAM_ADJUST_LATENCY |
                                               PA_STREAM_DONT_INHIBIT_AUTO_SUSPEND));
    return meter;
}
