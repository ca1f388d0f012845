#include "Platform/DesktopLoss.h"
#include "Platform/Linux/X11/X11EventSource.h"
#include "Platform/Linux/X11/X11ServerGrab.h"
#include "Support/EventLoop.h"

#include <future>
#include <gtest/gtest.h>
#include <thread>

using namespace std::chrono_literals;

namespace {

xcb_window_t makeWindow(const X11Connection& x) {
    const auto window = xcb_generate_id(x);
    const quint32 events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x.check(xcb_create_window_checked(x, XCB_COPY_FROM_PARENT, window, x.root(), 0, 0, 10, 10, 0,
                                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events));
    return window;
}

void touch(const X11Connection& x, xcb_window_t window) {
    x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, window, x.atom("BRIVANTA_TEST"), XCB_ATOM_CARDINAL,
                                        32, 1, &window));
}

}  // namespace

TEST(X11Connection, KnowsNamesAlsoWhileTheServerAnswersNobodyElse) {
    const X11Connection holder, other;
    const xcb_atom_t known = holder.atom("KNOWN_FROM_BEFORE");
    std::future<xcb_atom_t> answer;
    {
        const X11ServerGrab grab(holder);
        holder.reply(xcb_get_input_focus_reply, xcb_get_input_focus(holder));
        answer = std::async(std::launch::async, [&other] { return other.atom("KNOWN_FROM_BEFORE"); });
        EXPECT_EQ(answer.wait_for(10s), std::future_status::ready);
    }
    EXPECT_EQ(answer.get(), known);
}

TEST(X11Connection, RefusedRequestsTellWhy) {
    const X11Connection x;
    const xcb_window_t gone = xcb_generate_id(x);
    try {
        x.reply(xcb_get_geometry_reply, xcb_get_geometry(x, gone));
        FAIL();
    } catch (const X11Error& error) {
        EXPECT_EQ(error.code(), XCB_DRAWABLE);
        EXPECT_TRUE(error.detail().contains(QStringLiteral("BadDrawable"))) << error.what();
    }
    EXPECT_THROW(x.check(xcb_map_window_checked(x, gone)), X11Error);
    EXPECT_FALSE(x.replyIfAny(xcb_get_geometry_reply, xcb_get_geometry(x, gone)));
}

TEST(X11Connection, WaitingEndsWithAnEventAStopOrTheTime) {
    X11Connection x;
    const auto window = makeWindow(x);
    const X11Connection other;
    std::stop_source stop;

    const std::jthread writer([&] { touch(other, window); });
    const auto event = x.waitForEvent(stop.get_token());
    ASSERT_TRUE(event);
    EXPECT_EQ(eventType(*event), XCB_PROPERTY_NOTIFY);

    EXPECT_FALSE(x.waitForEvent(stop.get_token(), std::chrono::steady_clock::now() + 10ms));

    const std::jthread stopper([&] { stop.request_stop(); });
    EXPECT_FALSE(x.waitForEvent(stop.get_token()));
    EXPECT_FALSE(stop.get_token().stop_requested() && x.waitForEvent(stop.get_token()));
}

TEST(X11EventSource, EventsThatCameWithAReplyAreDelivered) {
    int events = 0;
    X11EventSource source([&](const xcb_generic_event_t&) { ++events; });
    const auto window = makeWindow(source.connection());
    touch(X11Connection(), window);
    // This reads everything that the server has sent so far, and leaves nothing to wake the event loop.
    source.connection().reply(xcb_get_input_focus_reply, xcb_get_input_focus(source.connection()));
    waitUntil([&] { return events == 1; });
}

TEST(X11EventSource, LostConnectionIsReportedOnce) {
    X11EventSource source([](const xcb_generic_event_t&) {});
    int losses = 0;
    QObject::connect(&source, &X11EventSource::connectionLost, &source, [&] { ++losses; });
    const auto window = makeWindow(source.connection());
    const X11Connection other;
    other.check(xcb_kill_client_checked(other, window));
    waitUntil([&] { return losses > 0; });
    QCoreApplication::processEvents();
    EXPECT_EQ(losses, 1);
    auto& x = source.connection();
    EXPECT_THROW(x.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x)), X11ConnectionLost);
    EXPECT_THROW(x.waitForEvent({}), X11ConnectionLost);
}

TEST(X11Connection, ThatIsLostWhereNobodyExpectsItEndsTheProcessQuietly) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto askWithoutDesktop = []() noexcept {
        qputenv("DISPLAY", ":not-there");
        const X11Connection x;
    };
    EXPECT_EXIT((endQuietlyWithDesktop(), askWithoutDesktop()), testing::ExitedWithCode(1), "^$");
    EXPECT_EXIT((endQuietlyWithDesktop(), std::terminate()), testing::KilledBySignal(SIGABRT), "");

    const auto leave = [] {
        std::atexit([] { std::fputs("destroyed", stderr); });
        endQuietlyWithDesktop();
        std::exit(1);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode(1), "^$");
}
