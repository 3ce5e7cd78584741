#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail::as3r {

// The number formatting methods that scripts call.
struct ExternNumber {
    // Ties in the decimal form round away from zero: 1.005 gives "1.01".
    static String toFixed(double self, std::int32_t digits);
    static String toFixed(std::int32_t self, std::int32_t digits);
    static String toPrecision(double self, std::int32_t digits);  // "1.235E+004"
    static String toPrecision(std::int32_t self, std::int32_t digits);
    static String ToString(std::int32_t self, std::int32_t format);  // 16 gives hex; otherwise like `toFixed`
};

}  // namespace rail::as3r
