#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail::as3r {

// What scripts call on a number to write it.
struct ExternNumber {
    // Exact halves are rounded away from zero, as the number reads: 1.005 gives "1.01".
    static String toFixed(double self, std::int32_t digits);
    static String toFixed(std::int32_t self, std::int32_t digits);
    static String toPrecision(double self, std::int32_t digits);  // "1.235E+004"
    static String toPrecision(std::int32_t self, std::int32_t digits);
    static String ToString(std::int32_t self, std::int32_t format);  // 16: hexadecimal; else as `toFixed`
};

}  // namespace rail::as3r
