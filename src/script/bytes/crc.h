#pragma once

#include <cstdint>

#include "script/bytes/byte_array.h"
#include "script/dynamic/air_object.h"

namespace rail::as3r {

// The script framework's simple checksums. Strings are hashed as UTF-8. Array operations start at `offset` and use the
// array's byte order; a length of -1 means to the end.
class CRC : public AirObject {
public:
    static std::uint32_t hashStringXOR(const String& str);
    static std::uint32_t hashBytesAsUintXOR(ByteArray& ba, double offset, double length);
    // 0 to 65535. Compiled scripts identify their source by this hash.
    static std::int32_t hashStringAsShort(const String& str);
    static std::int32_t hashBytesAsShort(ByteArray& ba, double offset, double length);
    // Combines the stored chunk checksums of a PNG file.
    static std::uint32_t getPNGCRC(ByteArray& ba);
};

}  // namespace rail::as3r
