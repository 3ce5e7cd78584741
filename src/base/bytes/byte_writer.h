/*
 * Builds a byte sequence in a growing buffer. Appending goes through Extend, which makes room and
 * advances the size, while WriteAt overwrites bytes that are already there, such as a length known
 * only later. Take hands the buffer over and leaves the writer empty for reuse.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace rail {

// Writes little-endian values sequentially.
class ByteWriter {
public:
    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value) {
        std::memcpy(Extend(sizeof(T)), &value, sizeof(T));
    }
    // The caller must make sure that the sizeof(T) bytes at the position have been written
    // already; the size stays as it is.
    template <class T>
    void WriteAt(std::size_t position, T value) {
        std::memcpy(_room.data() + position, &value, sizeof(T));
    }
    void WriteText(std::string_view text) {
        // An empty text may have null data, which memcpy doesn't allow. The text must not lie in
        // this writer's own buffer, which Extend may reallocate.
        if (!text.empty()) std::memcpy(Extend(text.size()), text.data(), text.size());
    }
    // For `ByteReader::ReadCountedText`.
    void WriteCountedText(std::string_view text) {
        constexpr std::uint16_t longText = 0xFFFF;  // a 32-bit length follows
        // A length of 65535 equals the marker and so needs the long form: 65534 bytes get a 2-byte
        // prefix, 65535 bytes a 6-byte one.
        const bool isLong = text.size() >= longText;
        Write(isLong ? longText : static_cast<std::uint16_t>(text.size()));
        if (isLong) Write(static_cast<std::int32_t>(text.size()));
        WriteText(text);
    }
    void WriteBytes(std::span<const std::byte> bytes) {
        WriteText({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    }
    // Appends `count` bytes for the caller to fill. The pointer is valid until the next write.
    std::byte* Extend(std::size_t count) {
        // _size stays within _room.size(), so the subtraction can't wrap.
        if (count > _room.size() - _size) [[unlikely]]
            _room.resize(std::max(2 * _room.size(), _size + count));
        _size += count;
        return _room.data() + _size - count;
    }

    std::size_t Size() const { return _size; }
    std::span<const std::byte> Bytes() const { return {_room.data(), _size}; }
    std::vector<std::byte> Take() {
        _room.resize(std::exchange(_size, 0));
        return std::move(_room);
    }

private:
    std::vector<std::byte> _room;  // over-allocated, so most writes don't allocate
    std::size_t _size = 0;
};

}  // namespace rail
