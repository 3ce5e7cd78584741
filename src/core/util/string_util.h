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

// Lenient reading of values from one-line texts, and the game's clock, duration and display texts.
class StringUtil {
public:
    static constexpr std::string_view s_indentSplit = ",|:;^";  // separators by nesting depth

    static std::int32_t ToInt(std::string_view s, std::int32_t def);
    static std::int64_t ToLong(std::string_view s, std::int64_t def);
    static float ToFloat(std::string_view s, float def);
    static double ToDouble(std::string_view s, double def);

    static bool TryParse(std::string_view s, bool& v);  // "1" and "0"
    // Stops at the first text that is no number and keeps what it read before.
    static bool TryParse(std::span<const String> a, std::vector<std::int32_t>& l);
    static void Parse(std::string_view s, std::vector<std::int32_t>& l,
                      std::string_view split);  // passes over what is no number
    // Three parts, each a number or a name, "=" and a number. No text is the zero vector.
    static bool TryParse(std::string_view s, engine::Vector3& v, std::string_view split);
    // A value of any described type. The items of a list are parted by the separator of the depth `indent`, and
    // theirs by the next one's. A class is made from the text if it has such a constructor; otherwise the parts
    // go to its method "Init".
    static bool TryParse(int indent, const String& val, const Type& type, Value& outVal);
    static bool TryParse(int indent, const String& val, const Class& type, Value& outVal);
    static bool TryParsePercent(std::string_view s, bool& isPercent, float& val);  // "50%" is 0.5

    static std::string Limit(std::string_view str, int limit, std::string_view dots);
    static std::string FillNum(std::int32_t num, int fillCount);  // without its sign
    static std::string SceIntToMinSceStr(std::int32_t sce);       // "01:40", without hours
    static std::string SceIntToMinSceStr2(std::int32_t sce);      // "01分40秒"
    static std::string SceIntToHourMinSceStr(std::int32_t sce);   // "01:01:40", without days
    static std::string MinToStr(std::int32_t sce);                // "3小时前"
    static std::string FormatTimeSpan(std::int64_t seconds);      // "1天1时"
    static std::string ToHexString(std::span<const std::uint8_t> bytes, int idx = 0, int length = 0);  // 0: to the end
    static int CountStrLength(std::string_view str);  // as wide as it shows: Chinese counts double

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
    static std::vector<std::string> ToArr(const std::vector<T>& a) {  // what each says of itself
        std::vector<std::string> texts;
        for (const T& item : a) FormatArgument(item).AppendTo(texts.emplace_back(), {});
        return texts;
    }

private:
    static std::string Clock(std::string_view pattern, std::int32_t seconds);
};

}  // namespace rail
