#pragma once

#include <cstdint>

#include "script/bytes/byte_array.h"
#include "script/dynamic/air_object.h"

namespace rail {
class ByteReader;
}

namespace rail::as3r {

// A tagged binary encoding of script values: a type tag, then the content, recursively for arrays and objects. Used for
// compiled scripts, patches and tool packets. Unsupported values and malformed input throw `Error`, so untrusted data
// is safe to decode.
class TZQEncoder : public AirObject {
public:
    static constexpr std::uint8_t TYPE_END = 0;  // never written
    static constexpr std::uint8_t TYPE_BOOLEAN = 1;
    static constexpr std::uint8_t TYPE_INT = 2;
    static constexpr std::uint8_t TYPE_UINT = 3;
    static constexpr std::uint8_t TYPE_DOUBLE = 4;
    static constexpr std::uint8_t TYPE_STRING = 5;
    static constexpr std::uint8_t TYPE_ARRAY = 6;
    static constexpr std::uint8_t TYPE_OBJECT = 7;
    static constexpr std::uint8_t TYPE_NULL = 8;
    static constexpr std::uint8_t TYPE_BYTE_ARRAY = 10;
    static constexpr std::uint8_t TYPE_VECTOR_OBJECT = 11;
    static constexpr std::uint8_t TYPE_VECTOR_INT = 12;
    static constexpr std::uint8_t TYPE_FLOAT = 101;
    static constexpr std::uint8_t TYPE_VECOTR2 = 202;
    static constexpr std::uint8_t TYPE_VECOTR3 = 203;
    static constexpr std::uint8_t TYPE_QUATERNION = 204;

    static TZQEncoder& getInstance();  // thread-safe

    // Writes at the array's position, in its byte order, and advances it.
    void encodeToBa(const Value& root, ByteArray& ba) const;
    Shared<ByteArray> encodeToBa(const Value& root) const;
    Value decodeFromBa(ByteArray& ba) const;
    Value DecodeFromStream(ByteReader& reader) const;  // little-endian; object keys under 64 KB
};

}  // namespace rail::as3r
