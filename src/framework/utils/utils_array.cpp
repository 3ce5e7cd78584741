/*
 * Holds the parts that don't depend on an element type: the string order and the check for empty
 * arrays.
 */
#include "framework/utils/utils_array.h"

#include "base/text/lower_case.h"
#include "engine/log/log.h"

namespace rail {

bool UtilsString::Less(std::string_view iStrA, std::string_view iStrB) {
    const auto order = ToLowerAscii(iStrA) <=> ToLowerAscii(iStrB);
    // Lower-case letters have higher codes than capitals, so the test is reversed. Equal strings
    // give false, as sorting needs.
    return order == 0 ? iStrA > iStrB : order < 0;  // "a" before "A"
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
