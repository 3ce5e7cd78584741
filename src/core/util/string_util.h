#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/registry/type.h"
#include "base/text/format.h"
#include "base/text/string.h"

namespace rail::engine {
struct Vector3;
}

namespace rail {

// Lenient parsing of one-line values, and formatting of times and durations for display.
class StringUtil {
public:
    static constexpr std::string_view s_indentSplit = ",|:;^";  // separators by nesting depth

    static std::int32_t ToInt(std::string_view s, std::int32_t def);
    static std::int64_t ToLong(std::string_view s, std::int64_t def);
    static float ToFloat(std::string_view s, float def);
    static double ToDouble(std::string_view s, double def);

    static bool TryParse(std::string_view s, bool& v);  // "1" and "0"
    // Stops at the first invalid number and keeps those before it.
    static bool TryParse(std::span<const String> a, std::vector<std::int32_t>& l);
    static void Parse(std::string_view s, std::vector<std::int32_t>& l,
                      std::string_view split);  // skips invalid numbers
    // Parses three parts, each either "number" or "name=number". An empty string gives the zero vector.
    static bool TryParse(std::string_view s, engine::Vector3& v, std::string_view split);
    // Parses a value of any registered type. List items are split at the separator for depth `indent`, nested ones at
    // the next. A class is built by its string constructor if it has one; otherwise the parts are passed to its "Init"
    // method.
    static bool TryParse(int indent, const String& val, const Type& type, Value& outVal);
    static bool TryParse(int indent, const String& val, const Class& type, Value& outVal);
    static bool TryParsePercent(std::string_view s, bool& isPercent, float& val);  // "50%" is 0.5

    static std::string Limit(std::string_view str, int limit, std::string_view dots);
    static std::string FillNum(std::int32_t num, int fillCount);  // drops the sign
    static std::string SceIntToMinSceStr(std::int32_t sce);       // "01:40", without hours
    static std::string SceIntToMinSceStr2(std::int32_t sce);      // "01分40秒"
    static std::string SceIntToHourMinSceStr(std::int32_t sce);   // "01:01:40", without days
    static std::string MinToStr(std::int32_t sce);                // "3小时前"
    static std::string FormatTimeSpan(std::int64_t seconds);      // "1天1时"
    // Length 0 means to the end.
    static std::string ToHexString(std::span<const std::uint8_t> bytes, int idx = 0, int length = 0);
    static int CountStrLength(std::string_view str);  // display width: Chinese characters count as 2

    template <class T>
    static std::string Join(const std::vector<T>& a, std::string_view split) {
        std::string text;
        for (std::size_t i = 0; i < a.size(); ++i) {
            if (i > 0) text += split;
            FormatArgument(a[i]).AppendTo(text, {});
        }
        return text;
    }

    template <class T>
    static std::vector<std::string> ToArr(const std::vector<T>& a) {  // converts each item to a string
        std::vector<std::string> texts;
        for (const T& item : a) FormatArgument(item).AppendTo(texts.emplace_back(), {});
        return texts;
    }

private:
    static std::string Clock(std::string_view pattern, std::int32_t seconds);
};

}  // namespace rail
