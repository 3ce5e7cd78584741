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

// String helpers: JSON members, format checks and skill description placeholders.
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

    // Matches an optional sign, Unicode digits and an optional decimal point. An empty string doesn't match.
    static bool IsNumeric(std::string_view value);
    static bool IsInt(std::string_view value);     // no decimal point
    static bool IsUnsign(std::string_view value);  // no sign
    static bool isTel(std::string_view value);     // contains a number like "010-12345678" or "0571-1234567"

    // Replaces each "#r" with the next item, and each escaped newline with a real one. Extra "#r" marks are kept.
    static std::string Repleace(std::string_view text, std::span<const String> data);

    static std::vector<String> CombineStringArray(std::vector<String> arr1, const std::vector<String>& arr2);
};

}  // namespace rail
