#pragma once

#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "base/text/string.h"

namespace rail {

// JSON members, tests of what a text looks like, placeholders of skill descriptions.
class StringTool {
public:
    static void AppendJsonKV(std::string& builder, std::string_view key, std::string_view value, bool andComma) {
        AppendJsonString(builder, key);
        builder += ':';
        AppendJsonString(builder, value);
        if (andComma) builder += ',';
    }
    template <class T>
        requires(std::integral<T> || std::floating_point<T>)
    static void AppendJsonKV(std::string& builder, std::string_view key, T value, bool andComma) {
        AppendJsonString(builder, key);
        builder += ':';
        builder += ToText(value);
        if (andComma) builder += ',';
    }

    // A sign, digits of any script and a point, each of which may be missing, but not all of them.
    static bool IsNumeric(std::string_view value);
    static bool IsInt(std::string_view value);     // without a point
    static bool IsUnsign(std::string_view value);  // without a sign
    static bool isTel(std::string_view value);     // has "010-12345678" or "0571-1234567" in it

    // Puts the items in the places marked "#r", in order, and makes "\n" a line's end. Marks beyond the last item stay.
    static std::string Repleace(std::string_view text, std::span<const String> data);

    static std::vector<String> CombineStringArray(std::vector<String> arr1, const std::vector<String>& arr2);
};

}  // namespace rail
