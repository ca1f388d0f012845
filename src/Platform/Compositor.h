#pragma once

/// Whether the desktop can show windows that are half transparent. Without a compositor they are black there.
bool hasCompositor();
