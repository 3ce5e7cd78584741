#pragma once

#include <cstdint>

#include "script/bytes/byte_array.h"
#include "script/dynamic/air_object.h"

namespace rail::as3r {

// The script framework's own small checksums. A text counts as its UTF-8 bytes. The operations on an
// array read from `offset` on in its byte order; a length of -1 reaches to the end.
class CRC : public AirObject {
public:
    static std::uint32_t hashStringXOR(const String& str);
    static std::uint32_t hashBytesAsUintXOR(ByteArray& ba, double offset, double length);
    // 0 to 65535; compiled scripts name their source by it.
    static std::int32_t hashStringAsShort(const String& str);
    static std::int32_t hashBytesAsShort(ByteArray& ba, double offset, double length);
    // Of a PNG file: its chunks' checksums as they stand there, all in one.
    static std::uint32_t getPNGCRC(ByteArray& ba);
};

}  // namespace rail::as3r
