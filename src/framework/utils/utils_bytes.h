#pragma once

#include <cstdint>

namespace rail {

// Bit flag helpers. A mask of 0 means all bits.
class UtilsBytes {
public:
    static constexpr bool CheckBytes(std::int32_t iDstVale, std::int32_t iCheckByte) {
        return iCheckByte == 0 ? iDstVale == 0 : (iDstVale & iCheckByte) == iCheckByte;
    }
    static constexpr std::int32_t SetBytes(std::int32_t iDstVale, std::int32_t iBytesValue, bool iOnOrOff) {
        if (iOnOrOff) return iDstVale | iBytesValue;
        return iBytesValue == 0 ? 0 : iDstVale & ~iBytesValue;
    }
};

}  // namespace rail
