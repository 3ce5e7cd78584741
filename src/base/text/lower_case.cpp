#include "base/text/lower_case.h"

#include <algorithm>

namespace rail {

std::string ToLowerAscii(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower) letter = ToLowerAscii(letter);
    return lower;
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return ToLowerAscii(x) == ToLowerAscii(y); });
}

}  // namespace rail
