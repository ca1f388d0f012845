#pragma once

#include <QRect>

#include <optional>

/// Where the card that tells the user to paste lies: beside the field that it speaks of, above it if possible, and
/// wholly within `room`. Where nobody tells which field that is, the card keeps to the top of the agent's window, since
/// people type in its middle or below.
QRect pasteHintPlace(const std::optional<QRect>& field, const QRect& window, const QRect& room);
