/*
 * Replaces the program's global allocation operators with malloc and free, and counts each
 * request, even one that then fails, in a thread-local counter.
 */
#include "bench/allocations.h"

#include <cstdlib>
#include <new>

thread_local std::int64_t allocationCount = 0;

// The array and nothrow forms call this one.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
