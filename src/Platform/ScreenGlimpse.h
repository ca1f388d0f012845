#pragma once

#include <QImage>

/// What a small part of the desktop looks like now, without the pointer: only to be compared with how it looks later,
/// never to be kept. Empty when the display server does not tell. Takes well below a millisecond, on any thread.
QImage glimpseOf(const QRect& part);
