#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <span>

#include "base/text/string.h"
#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class RegexHandler;
template <class T>
class Seq;

// The string methods that scripts call. Positions and lengths are in UTF-16 code units. They aren't clamped or counted
// from the end, so an out-of-range one throws OutOfRangeException. A null string throws NullReferenceException unless
// noted.
struct ExternString {
    static constexpr std::int32_t toEnd = std::numeric_limits<std::int32_t>::max();

    static String charAt(const String& str, std::int32_t index);
    static std::int32_t charCodeAt(const String& str, std::int32_t idx);

    // Return the position of `val`, or -1. `lastIndexOf` only finds matches that end at or before `startIndex`.
    static std::int32_t indexOf(const String& str, const String& val, std::int32_t startIndex = 0);
    static std::int32_t lastIndexOf(const String& self, const String& val, std::int32_t startIndex = toEnd);
    static std::int32_t search(const String& str, const Value& pattern);  // a string or a `RegexHandler`
    static Shared<AS3Array> match(const String& str, const Value& pattern);
    static bool beginWith(const String& str, std::int32_t start, const String& match);
    static std::int32_t CountSubString(const String& str, const String& sub);  // counts overlapping matches

    static String slice(const String& str, std::int32_t startIndex = 0, std::int32_t endIndex = toEnd);
    static String substring(const String& str, std::int32_t startIndex) { return slice(str, startIndex); }
    static String substring(const String& str, std::int32_t startIndex, std::int32_t endIndex);
    // Returns "" for null or a start past the end. The length is clamped.
    static String substr(const String& str, std::int32_t startIndex, std::int32_t len = toEnd);

    // The delimiter is a string, a list of strings, or a `RegexHandler`, whose captured groups are included in the
    // result. Empty parts are kept.
    static Shared<AS3Array> split(const String& str, const Value& delimiter);
    enum SplitOption : std::int32_t { None = 0, RemoveEmptyEntries = 1 };
    static Shared<AS3Array> splitAtAny(const String& str, const String& separators, SplitOption option = None);
    static Shared<Seq<String>> Debine(const String& str, const String& split = ",");

    // Replaces every occurrence. A `RegexHandler` follows its own global flag.
    static String replace(const String& str, const Value& oldValue, const String& newValue);
    // Replaces in a single left-to-right pass: at each position, the first matching entry of `from` wins, and inserted
    // text isn't rescanned. Empty entries are skipped.
    static String BatchReplace(const String& origin, std::span<const String> from, std::span<const String> to);
    using WhenReplace = std::function<void(const String& from, std::int32_t position)>;  // the position in the result
    static String BatchReplaceWithCallBack(const String& origin, std::span<const String> from,
                                           std::span<const String> to, const WhenReplace& whenReplace);

    static String toLowerCase(const String& str);
    static String toUpperCase(const String& str);
    static String ToFirstUpperString(const String& str);  // lower-cases the rest; null stays null

    // These also accept null.
    static std::int32_t TryConvertToInt(const String& str, std::int32_t defaultValue = 0);
    static std::int64_t TryConvertToLong(const String& str, std::int64_t defaultValue = 0);
    static bool TryConvertToBool(const String& str, bool defaultValue = false);
    static float TryConvertToFloat(const String& str, float defaultValue = 0);

    // The trailing digits of a string that isn't all digits: "lv12" gives 12, and increments to "lv13". A string
    // without any gets `defaultZero` zeros appended.
    static std::int32_t GetStringLastNumber(const String& str);
    static String IncLastNumber(const String& str, std::int32_t defaultZero = 0);
};

// Whitespace trimming.
struct StringUtil {
    static String trim(const String& str);
};

}  // namespace rail::as3r
