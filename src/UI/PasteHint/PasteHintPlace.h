#pragma once

#include <QRect>

#include <optional>

/// Where the card that tells the user to paste lies: beside the field that it speaks of, above it if possible, and
/// wholly within `room`. Where nobody tells which field that is, the card keeps to the top of the agent's window, since
/// people type in its middle or below.
QRect pasteHintPlace(const std::optional<QRect>& field, const QRect& window, const QRect& room);
/// For a browser, where nobody knows yet on which page the user will paste: beside the window or, for want of room, in
/// its lower corner, far from the address bar and what unfolds there.
QRect pasteHintBesideBrowser(const QRect& window, const QRect& room);
