#pragma once

#include <cstdint>
#include <type_traits>

#include "base/bytes/sized_text.h"
#include "script/bytes/byte_array.h"

namespace rail::as3r {

// Reads big-endian numbers regardless of the byte array's own order.
class BigEndianBinaryReader : public Object {
public:
    explicit BigEndianBinaryReader(const Shared<ByteArray>& stream) : _stream(stream) {}

    std::int32_t ReadInt32BE() { return Read<std::int32_t>(); }
    std::uint32_t ReadUInt32BE() { return Read<std::uint32_t>(); }
    std::int16_t ReadInt16BE() { return Read<std::int16_t>(); }
    std::uint16_t ReadUInt16BE() { return Read<std::uint16_t>(); }
    float ReadSingleBE() { return Read<float>(); }
    double ReadDoubleBE() { return Read<double>(); }

private:
    template <class T>
    T Read() {
        return endian::Load<T>(_stream->readUTFBytes(sizeof(T)).View().data(), true);
    }

    Shared<ByteArray> _stream;
};

class BigEndianBinaryWriter : public Object {
public:
    explicit BigEndianBinaryWriter(const Shared<ByteArray>& stream) : _stream(stream) {}

    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value) {
        // Other types aren't byte-swapped, and existing files rely on that.
        constexpr bool isBig = sizeof(T) == 4 || std::is_same_v<T, double> || std::is_same_v<T, std::int16_t>;
        char bytes[sizeof(T)];
        endian::Store(bytes, value, isBig);
        _stream->Put({bytes, sizeof bytes});
    }
    void Write(std::string_view text) {
        ByteWriter bytes;
        WriteSizedText(bytes, text);
        _stream->Put({reinterpret_cast<const char*>(bytes.Bytes().data()), bytes.Size()});
    }

private:
    Shared<ByteArray> _stream;
};

}  // namespace rail::as3r
