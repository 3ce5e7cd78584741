#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace rail::engine {

// Owns a file descriptor.
class OpenFile {
public:
    // `flags` are those of open(2). If opening fails, `errno` has the reason.
    OpenFile(const std::string& path, int flags);
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    bool IsOpen() const { return _number >= 0; }
    int Number() const { return _number; }
    bool Close();  // false if written data may be lost

    std::uint64_t Size() const;
    // Thread-safe. Returns the bytes read, which are fewer than requested only at the end of the file. Throws on error.
    std::size_t ReadAt(std::uint64_t offset, std::span<char> buffer) const;
    // Writes at the current position. Returns false, with `errno` set, unless everything was written.
    [[nodiscard]] bool Write(std::string_view bytes) const;

private:
    const std::string _path;
    int _number;
};

}  // namespace rail::engine
