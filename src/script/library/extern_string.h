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

// What scripts call on a text. Positions and lengths count UTF-16 units; they are neither clamped nor
// counted from the end, so what lies outside the text throws OutOfRange. Null as the text throws
// NullReference unless a line says otherwise.
struct ExternString {
    static constexpr std::int32_t toEnd = std::numeric_limits<std::int32_t>::max();

    static String charAt(const String& str, std::int32_t index);
    static std::int32_t charCodeAt(const String& str, std::int32_t idx);

    // The position of the text that is sought, -1 when it isn't there. `lastIndexOf` only finds what
    // ends at `startIndex` or before.
    static std::int32_t indexOf(const String& str, const String& val, std::int32_t startIndex = 0);
    static std::int32_t lastIndexOf(const String& self, const String& val, std::int32_t startIndex = toEnd);
    static std::int32_t search(const String& str, const Value& pattern);  // a text or a `RegexHandler`
    static Shared<AS3Array> match(const String& str, const Value& pattern);
    static bool beginWith(const String& str, std::int32_t start, const String& match);
    static std::int32_t CountSubString(const String& str, const String& sub);  // overlapping ones too

    static String slice(const String& str, std::int32_t startIndex = 0, std::int32_t endIndex = toEnd);
    static String substring(const String& str, std::int32_t startIndex) { return slice(str, startIndex); }
    static String substring(const String& str, std::int32_t startIndex, std::int32_t endIndex);
    // Null gives "", and so does a start past the end; a length past it is cut.
    static String substr(const String& str, std::int32_t startIndex, std::int32_t len = toEnd);

    // At a text, at each text of a list, or at each match of a `RegexHandler`, whose groups then stand between
    // the parts. Empty parts are kept.
    static Shared<AS3Array> split(const String& str, const Value& delimiter);
    enum SplitOption : std::int32_t { None = 0, RemoveEmptyEntries = 1 };
    static Shared<AS3Array> splitAtAny(const String& str, const String& separators, SplitOption option = None);
    static Shared<Seq<String>> Debine(const String& str, const String& split = ",");

    // Every occurrence; with a `RegexHandler` what that one says.
    static String replace(const String& str, const Value& oldValue, const String& newValue);
    // In one pass from the left: the first of `from` that begins at a position gives way to its
    // counterpart, and what was put in isn't looked at again. Empty ones in `from` are passed over.
    static String BatchReplace(const String& origin, std::span<const String> from, std::span<const String> to);
    using WhenReplace = std::function<void(const String& from, std::int32_t position)>;  // the position in the result
    static String BatchReplaceWithCallBack(const String& origin, std::span<const String> from,
                                           std::span<const String> to, const WhenReplace& whenReplace);

    static String toLowerCase(const String& str);
    static String toUpperCase(const String& str);
    static String ToFirstUpperString(const String& str);  // and the rest in lower case; null stays null

    // These also take null.
    static std::int32_t TryConvertToInt(const String& str, std::int32_t defaultValue = 0);
    static std::int64_t TryConvertToLong(const String& str, std::int64_t defaultValue = 0);
    static bool TryConvertToBool(const String& str, bool defaultValue = false);
    static float TryConvertToFloat(const String& str, float defaultValue = 0);

    // The digits at the end of a text, which must not be all of it: "lv12" has 12, and the next is
    // "lv13". A text without any gets `defaultZero` zeros.
    static std::int32_t GetStringLastNumber(const String& str);
    static String IncLastNumber(const String& str, std::int32_t defaultZero = 0);
};

// Without the white space around it.
struct StringUtil {
    static String trim(const String& str);
};

}  // namespace rail::as3r
