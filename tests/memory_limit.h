#pragma once

#include <sys/resource.h>
#include <unistd.h>

#include <fstream>

namespace rail {

// While in scope, limits further allocation, after which `new` throws `std::bad_alloc`. This catches code that trusts a
// hostile size.
class MemoryLimit {
public:
    explicit MemoryLimit([[maybe_unused]] std::size_t bytes) {
        getrlimit(RLIMIT_AS, &_before);
#ifndef __SANITIZE_ADDRESS__  // which reserves terabytes of address space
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
