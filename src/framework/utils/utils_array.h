#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/text/string.h"

namespace rail {

class UtilsString {
public:
    // Null and empty strings are treated as equal.
    static bool Diff(std::string_view iStrA, std::string_view iStrB) { return iStrA != iStrB; }
    // Dictionary order: case only breaks ties.
    static bool Less(std::string_view iStrA, std::string_view iStrB);
};

class UtilsArray {
public:
    // Strict mode compares in order and exactly; otherwise order is ignored.
    template <class T>
    static bool Diff(const std::vector<T>& iCurList, const std::vector<T>& iDstList, bool iStrict = true) {
        if (iCurList.size() != iDstList.size()) return true;
        if (iStrict) return !std::ranges::equal(iCurList, iDstList, IsSame<T>);
        std::vector<T> current = iCurList, other = iDstList;
        std::ranges::sort(current);
        std::ranges::sort(other);
        return Diff(current, other);
    }

    // Copies as many items as fit, clamping the start indices. Returns the count, or logs and returns -1 if either list
    // is empty.
    template <class T>
    static std::int64_t Copy(std::span<T> iDst, std::span<const std::type_identity_t<T>> iSrc,
                             std::int64_t iDstStartIndex, std::int64_t iCopyLen = 2048,
                             std::int64_t iSrcStartIndex = 0) {
        if (ReportEmpty(iDst.size(), iSrc.size())) return -1;
        const std::int64_t to = std::clamp<std::int64_t>(iDstStartIndex, 0, std::ssize(iDst) - 1);
        const std::int64_t from = std::clamp<std::int64_t>(iSrcStartIndex, 0, std::ssize(iSrc) - 1);
        const std::int64_t count =
            std::max<std::int64_t>(0, std::min({std::ssize(iSrc) - from, iCopyLen, std::ssize(iDst) - to}));
        std::copy_n(iSrc.begin() + from, count, iDst.begin() + to);
        return count;
    }

private:
    template <class T>
    static bool IsSame(const T& a, const T& b) {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            return !UtilsString::Diff(a, b);
        else
            return a == b;
    }
    static bool ReportEmpty(std::size_t dstSize, std::size_t srcSize);
};

}  // namespace rail
