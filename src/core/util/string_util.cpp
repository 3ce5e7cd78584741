/*
 * Formats text for display: shortened strings, padded numbers, times and hex. The clock formats
 * share `Clock`, which pads through `FillNum`, while `MinToStr` and `FormatTimeSpan` choose their
 * units by size. `Limit` and `CountStrLength` work on UTF-16 units, not bytes.
 */
#include "core/util/string_util.h"

#include <algorithm>
#include <cstdlib>

#include "base/error/exception.h"
#include "base/text/hex.h"
#include "base/text/number_text.h"
#include "base/text/utf16.h"
#include "base/time/time_span.h"

namespace rail {

std::string StringUtil::Limit(std::string_view str, int limit, std::string_view dots) {
    const auto most = static_cast<std::size_t>(std::max(limit, 0));
    if (utf16::Length(str) <= most) return std::string(str);
    // The dots come on top of the limit: "hello" with limit 3 and "..." gives "hel...".
    return utf16::Cut(str, 0, most).append(dots);
}

std::string StringUtil::FillNum(std::int32_t num, int fillCount) {
    // Widened first because the absolute value of the lowest int32 doesn't fit in 32 bits. The
    // sign is dropped: -5 with width 2 gives "05".
    std::string digits = ToText(std::abs(static_cast<std::int64_t>(num)));
    const auto width = static_cast<std::size_t>(std::max(fillCount, 0));
    if (digits.size() < width) digits.insert(0, width - digits.size(), '0');
    return digits;
}

// Formats the hour, minute and second within a day.
std::string StringUtil::Clock(std::string_view pattern, std::int32_t seconds) {
    // Whole days are dropped: 90061 seconds gives 01, 01 and 01. Patterns that leave out {0} lose
    // the hours too, so 3661 as minutes and seconds is "01:01".
    return Format(pattern, FillNum(seconds / 3600 % 24, 2), FillNum(seconds / 60 % 60, 2), FillNum(seconds % 60, 2));
}

std::string StringUtil::SceIntToMinSceStr(std::int32_t sce) { return sce < 1 ? "00:00" : Clock("{1}:{2}", sce); }

std::string StringUtil::SceIntToMinSceStr2(std::int32_t sce) { return sce < 1 ? "00分00秒" : Clock("{1}分{2}秒", sce); }

std::string StringUtil::SceIntToHourMinSceStr(std::int32_t sce) { return Clock("{0}:{1}:{2}", sce); }

// Shows only the largest unit, rounded down: 90000 seconds is 25 hours, so one day. Negative input
// shows as 0.
std::string StringUtil::MinToStr(std::int32_t sce) {
    const std::int32_t minutes = sce / 60;
    const std::int32_t hours = minutes / 60;
    if (hours / 24 != 0) return Format("{0}天前", std::max(hours / 24, 0));
    if (hours != 0) return Format("{0}小时前", std::max(hours, 0));
    return Format("{0}分钟前", std::max(minutes, 0));
}

std::string StringUtil::FormatTimeSpan(std::int64_t seconds) {
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    if (seconds >= day) {
        // From one day up, minutes and seconds are dropped, and so are zero hours.
        const std::int64_t hours = seconds % day / hour;
        return ToText(seconds / day) + "天" + (hours > 0 ? ToText(hours) + "时" : "");
    }
    if (seconds < minute) return ToText(seconds) + "秒";

    const std::string minutes = ToText(seconds % hour / minute) + "分" + ToText(seconds % minute) + "秒";
    if (seconds < hour) return minutes;
    // Seconds are shown only along with at least one full minute: 3660 keeps both, but 3630 gives
    // just the hour.
    return ToText(seconds / hour) + "时" + (seconds % hour >= minute ? minutes : "");
}

std::string StringUtil::ToHexString(std::span<const std::uint8_t> bytes, int idx, int length) {
    // A length of 0 means everything from `idx` to the end. The 64-bit count keeps the sum in the
    // range check from overflowing.
    const std::int64_t count = length == 0 ? std::ssize(bytes) - idx : length;
    if (idx < 0 || count < 0 || idx + count > std::ssize(bytes)) {
        throw OutOfRangeException(Format("{0} bytes at offset {1} exceed the size {2}", count, idx, bytes.size()));
    }
    return ToHex(bytes.subspan(static_cast<std::size_t>(idx), static_cast<std::size_t>(count)));
}

int StringUtil::CountStrLength(std::string_view str) {
    int length = 0;
    // ASCII counts 1, except '^', which counts 2 like other characters. A surrogate pair counts 4,
    // as each half is a unit.
    for (char16_t c : utf16::FromUtf8(str)) length += c < 128 && c != u'^' ? 1 : 2;
    return length;
}

}  // namespace rail
