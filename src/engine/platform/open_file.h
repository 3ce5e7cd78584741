#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace rail::engine {

// A file of the machine that is closed with this object.
class OpenFile {
public:
    // The flags are those of the system's own call. When it isn't open, `errno` says why.
    OpenFile(const std::string& path, int flags);
    ~OpenFile() { Close(); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    bool IsOpen() const { return _number >= 0; }
    int Number() const { return _number; }
    bool Close();  // false when what was written may be lost

    std::uint64_t Size() const;
    // Fills the buffer from there on, from any thread. Answers less than its size at the end of the
    // file; throws when it can't be read.
    std::size_t ReadAt(std::uint64_t offset, std::span<char> buffer) const;
    // Behind what was written before. False when not all of it could be; `errno` says why.
    [[nodiscard]] bool Write(std::string_view bytes) const;

private:
    const std::string _path;
    int _number;
};

}  // namespace rail::engine
