#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

namespace rail {

// Reads little-endian values one behind the other. What reaches beyond the end throws EndOfData.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::byte> bytes, std::size_t position = 0) : _bytes(bytes) { Seek(position); }

    std::size_t Position() const { return _position; }
    std::size_t Left() const { return _bytes.size() - _position; }
    void Seek(std::size_t position);
    void Skip(std::size_t count) { Take(count); }
    // The next bytes by themselves; this reader goes on behind them.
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
    // Behind its length, which has 16 bits, or 32 more when these are all set.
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
