#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace rail::engine {

// A read-only memory-mapped file. The file must not be truncated while it is mapped.
class MappedFile {
public:
    explicit MappedFile(const std::string& path);  // throws if it can't be read
    ~MappedFile();
    MappedFile(const MappedFile&) = delete;
    MappedFile& operator=(const MappedFile&) = delete;

    std::string_view Bytes() const { return {static_cast<const char*>(_bytes), _size}; }

private:
    void* _bytes = nullptr;
    std::size_t _size = 0;
};

}  // namespace rail::engine
