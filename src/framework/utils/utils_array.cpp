#include "framework/utils/utils_array.h"

#include "engine/log/log.h"

namespace rail {

namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

}  // namespace

bool UtilsString::Less(std::string_view iStrA, std::string_view iStrB) {
    const auto isLess = [](char a, char b) {
        return static_cast<unsigned char>(Lower(a)) < static_cast<unsigned char>(Lower(b));
    };
    if (std::ranges::lexicographical_compare(iStrA, iStrB, isLess)) return true;
    if (std::ranges::lexicographical_compare(iStrB, iStrA, isLess)) return false;
    return iStrA > iStrB;  // "a" before "A"
}

std::string UtilsString::Lowered(std::string_view iStr) {
    std::string lowered(iStr);
    std::ranges::transform(lowered, lowered.begin(), Lower);
    return lowered;
}

bool UtilsArray::ReportEmpty(std::size_t dstSize, std::size_t srcSize) {
    if (dstSize == 0) {
        engine::Log::Error("UtilsArray::Copy():The array of dst is null or empty!");
    } else if (srcSize == 0) {
        engine::Log::Warning("UtilsArray::Copy():The array of src is null or empty!");
    }
    return dstSize == 0 || srcSize == 0;
}

}  // namespace rail
