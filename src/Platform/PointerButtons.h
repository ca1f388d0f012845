#pragma once

/// Whether the user holds a mouse button down, over any program's window: the toolkit knows of our own only. For the
/// interface thread.
bool isPointerButtonPressed();
