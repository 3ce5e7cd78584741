#pragma once

#include <cstddef>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

namespace rail {

// Writes little-endian values one behind the other.
class ByteWriter {
public:
    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value) {
        WriteAt(Grow(sizeof(T)), value);
    }
    template <class T>
    void WriteAt(std::size_t position, T value) {
        std::memcpy(_bytes.data() + position, &value, sizeof(T));
    }
    void WriteText(std::string_view text) {
        const std::size_t position = Grow(text.size());
        if (!text.empty()) std::memcpy(_bytes.data() + position, text.data(), text.size());
    }
    void WriteBytes(std::span<const std::byte> bytes) {
        WriteText({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }

    std::size_t Size() const { return _bytes.size(); }
    const std::vector<std::byte>& Bytes() const { return _bytes; }
    std::vector<std::byte> Take() { return std::move(_bytes); }

private:
    std::size_t Grow(std::size_t count) {
        const std::size_t position = _bytes.size();
        _bytes.resize(position + count);
        return position;
    }

    std::vector<std::byte> _bytes;
};

}  // namespace rail
