#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <optional>
#include <poll.h>
#include <unistd.h>
#include <xcb/xinput.h>

namespace {

using namespace std::chrono;

constexpr milliseconds patience{1000};

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};

/// Asks for the presses of all buttons, also of those that somebody holds back, and for what the window does.
void watch(xcb_connection_t* x, xcb_window_t root, xcb_window_t window) {
    const std::unique_ptr<xcb_input_xi_query_version_reply_t, Free> version(
        xcb_input_xi_query_version_reply(x, xcb_input_xi_query_version(x, 2, 2), nullptr));
    const struct {
        xcb_input_event_mask_t head{.deviceid = XCB_INPUT_DEVICE_ALL_MASTER, .mask_len = 1};
        std::uint32_t mask = XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS;
    } presses;
    xcb_input_xi_select_events(x, root, 1, &presses.head);
    const std::uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(x, window, XCB_CW_EVENT_MASK, &events);
}

void ask(xcb_connection_t* x, xcb_window_t window) {
    const xcb_client_message_event_t question{
        .response_type = XCB_CLIENT_MESSAGE, .format = 32, .window = window, .type = XCB_ATOM_NOTICE};
    xcb_send_event(x, false, window, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&question));
}

bool isRightPress(const xcb_generic_event_t& event) {
    return event.response_type == XCB_GE_GENERIC &&
           reinterpret_cast<const xcb_input_raw_button_press_event_t&>(event).detail == XCB_BUTTON_INDEX_3;
}

}  // namespace

/// Gives the pointer back to the user when the program that holds it back has been stopped or hangs:
/// brivanta-free-pointer WINDOW, where WINDOW belongs to the connection that holds the pointer.
///
/// With each press of the right button the window is asked for a sign of life, which is a change of any property. When
/// there is none, the server closes that connection, and lets go. Ends when the window does.
///
/// It works in the background and in a session of its own, and so goes on when a terminal stops all that was started
/// from it.
int main(int argc, char** argv) {
    if (argc != 2) return EXIT_FAILURE;
    if (const pid_t background = fork(); background != 0) return background > 0 ? EXIT_SUCCESS : EXIT_FAILURE;
    setsid();
    const auto window = static_cast<xcb_window_t>(std::strtoul(argv[1], nullptr, 10));
    xcb_connection_t* const x = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(x)) return EXIT_FAILURE;
    watch(x, xcb_setup_roots_iterator(xcb_get_setup(x)).data->root, window);

    // The program may hang already.
    ask(x, window);
    std::optional end = steady_clock::now() + patience;
    while (!xcb_connection_has_error(x)) {
        xcb_flush(x);
        if (const std::unique_ptr<xcb_generic_event_t, Free> event{xcb_poll_for_event(x)}) {
            constexpr std::uint8_t error = 0;  // the window has gone already
            const int type = event->response_type;
            if (type == XCB_DESTROY_NOTIFY || type == error) break;
            if (type == XCB_PROPERTY_NOTIFY) end.reset();
            if (!isRightPress(*event)) continue;
            ask(x, window);
            end = end.value_or(steady_clock::now() + patience);
        } else if (end && steady_clock::now() >= *end) {
            xcb_kill_client(x, window);
            end.reset();
        } else {
            pollfd news{.fd = xcb_get_file_descriptor(x), .events = POLLIN, .revents = 0};
            const auto rest = end ? ceil<milliseconds>(*end - steady_clock::now()) : milliseconds(-1);
            poll(&news, 1, end ? std::max(0, static_cast<int>(rest.count())) : -1);
        }
    }
    xcb_disconnect(x);
    return EXIT_SUCCESS;
}
