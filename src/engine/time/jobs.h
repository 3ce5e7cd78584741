#pragma once

#include <cstddef>
#include <functional>

namespace rail::engine {

// Calls `work(first, end)` for consecutive pieces of [0, count), each at most `batch` long, on several
// threads, and returns when all is done. The first exception is thrown on here.
void ParallelFor(std::size_t count, std::size_t batch, const std::function<void(std::size_t first, std::size_t end)>& work);

}  // namespace rail::engine
