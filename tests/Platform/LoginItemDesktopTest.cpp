#include "Platform/Linux/X11/X11Connection.h"
#include "Platform/LoginItem.h"

#include <QString>

#include <atomic>
#include <gtest/gtest.h>
#include <string_view>
#include <thread>

TEST(LoginItemDesktopTest, WaitsUntilTheDesktopTellsItsFont) {
    qputenv("XDG_CURRENT_DESKTOP", "ubuntu:GNOME");
    const X11Connection x;
    const xcb_window_t teller = xcb_generate_id(x);
    xcb_create_window(x, XCB_COPY_FROM_PARENT, teller, x.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    xcb_set_selection_owner(x, teller, x.atom("_XSETTINGS_S0"), XCB_CURRENT_TIME);
    const auto tell = [&](std::string_view settings) {
        const xcb_atom_t list = x.atom("_XSETTINGS_SETTINGS");
        x.check(xcb_change_property_checked(x, XCB_PROP_MODE_REPLACE, teller, list, list, 8, quint32(settings.size()),
                                            settings.data()));
    };
    tell("");

    std::atomic<bool> isTold = false;
    std::jthread desktop([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        isTold = true;
        tell("Net/ThemeName Gtk/FontName");
    });
    const char* const atLogin[] = {"brivanta", "--at-login"};
    LoginItem::awaitDesktop(atLogin);
    EXPECT_TRUE(isTold);
}
