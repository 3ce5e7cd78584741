/*
 * Formats numbers for scripts by building a format pattern from the requested digit count, with
 * one template per notation shared by the integer and floating-point overloads.
 */
#include "script/dynamic/extern_number.h"

#include <algorithm>

#include "base/text/format.h"

namespace rail::as3r {

namespace {

template <class T>
String Fixed(T number, std::int32_t digits) {
    // A negative count is raised to 0, since it would break the pattern; 3 digits give "{0:F3}".
    return Format("{0:F" + std::to_string(std::max(digits, 0)) + "}", number);
}

template <class T>
String Scientific(T number, std::int32_t digits) {
    return Format("{0:E" + std::to_string(std::max(digits, 0)) + "}", number);
}

}  // namespace

String ExternNumber::toFixed(double self, std::int32_t digits) { return Fixed(self, digits); }
String ExternNumber::toFixed(std::int32_t self, std::int32_t digits) { return Fixed(self, digits); }
String ExternNumber::toPrecision(double self, std::int32_t digits) { return Scientific(self, digits); }
String ExternNumber::toPrecision(std::int32_t self, std::int32_t digits) { return Scientific(self, digits); }

String ExternNumber::ToString(std::int32_t self, std::int32_t format) {
    // Only 16 acts as a radix. Another value, even 2, is a count of decimals.
    return format == 16 ? String(Format("{0:X2}", self)) : toFixed(self, format);
}

}  // namespace rail::as3r
