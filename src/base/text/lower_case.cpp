#include "base/text/lower_case.h"

namespace rail {

std::string InLowerCase(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower) letter = LowerLetter(letter);
    return lower;
}

}  // namespace rail
