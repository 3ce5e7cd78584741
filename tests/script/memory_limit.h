#pragma once

#include <sys/resource.h>
#include <unistd.h>

#include <fstream>

namespace rail {

// While it lives, the program can only get so many more bytes; then `new` throws `std::bad_alloc`. So a
// test notices who believes a hostile size.
class MemoryLimit {
public:
    explicit MemoryLimit([[maybe_unused]] std::size_t bytes) {
        getrlimit(RLIMIT_AS, &_before);
#ifndef __SANITIZE_ADDRESS__  // which takes terabytes of addresses for itself
        std::size_t pages = 0;
        std::ifstream("/proc/self/statm") >> pages;
        rlimit limit = _before;
        limit.rlim_cur = pages * static_cast<std::size_t>(sysconf(_SC_PAGESIZE)) + bytes;
        setrlimit(RLIMIT_AS, &limit);
#endif
    }
    MemoryLimit(const MemoryLimit&) = delete;
    MemoryLimit& operator=(const MemoryLimit&) = delete;
    ~MemoryLimit() { setrlimit(RLIMIT_AS, &_before); }

private:
    rlimit _before{};
};

}  // namespace rail
