#pragma once

#include <functional>

/// Calls `work` with every number below `count`, several at once, and returns when the last call has.
///
/// For work that keeps a processor busy, such as hashing. The calling thread does its part; its helpers, one for each
/// other processor, give way to all else that the computer has to do, such as a recording. When calls fail, the
/// exception of the lowest number is thrown, whatever the order in time, and no further work begun.
void inParallel(std::size_t count, const std::function<void(std::size_t)>& work);
