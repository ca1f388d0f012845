#pragma once

#include <gio/gdesktopappinfo.h>
#include <memory>

/// Owners for what GLib hands out.
struct GLibFree {
    void operator()(char* text) const noexcept { g_free(text); }
    void operator()(char** texts) const noexcept { g_strfreev(texts); }
    void operator()(GError* error) const noexcept { g_error_free(error); }
};
using GLibString = std::unique_ptr<char, GLibFree>;
using GLibError = std::unique_ptr<GError, GLibFree>;

struct GLibUnref {
    void operator()(gpointer object) const noexcept { g_object_unref(object); }
};
template <typename Object>
using GLibObject = std::unique_ptr<Object, GLibUnref>;
