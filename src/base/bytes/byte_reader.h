#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace rail {

// Reads little-endian values sequentially. Reading past the end throws EndOfDataException.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::byte> bytes, std::size_t position = 0) : _bytes(bytes) { Seek(position); }

    std::size_t Position() const { return _position; }
    std::size_t Left() const { return _bytes.size() - _position; }
    void Seek(std::size_t position);
    void Skip(std::size_t count) { Take(count); }
    // Returns a reader over the next `count` bytes and skips them.
    ByteReader TakePart(std::size_t count) { return ByteReader(Take(count)); }

    template <class T>
        requires std::is_arithmetic_v<T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    std::string_view ReadText(std::size_t size) {
        const auto text = Take(size);
        return {reinterpret_cast<const char*>(text.data()), text.size()};
    }
    // Reads a string with a 16-bit length prefix. A prefix of 0xFFFF is followed by a 32-bit length.
    std::string_view ReadCountedText();

private:
    std::span<const std::byte> Take(std::size_t count) {
        if (count > Left()) [[unlikely]]
            ThrowEnd(count);
        const auto taken = _bytes.subspan(_position, count);
        _position += count;
        return taken;
    }
    [[noreturn]] void ThrowEnd(std::size_t count) const;

    std::span<const std::byte> _bytes;
    std::size_t _position = 0;
};

}  // namespace rail
