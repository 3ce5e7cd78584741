#pragma once

#include <optional>
#include <string_view>

#include "framework/data/json_data.h"

namespace rail {

// Serializes records as JSON, one member per stored field. Enums are written as numbers.
class UtilsJson {
public:
    // Returns null for an invalid record. For indented JSON, use `JsonData::ToString`.
    static String ConvertToJsonString(const JsonData& iJson, bool iPretty = false);
    // Fields missing from the JSON are left unchanged. Throws FormatException with the position or the member's name.
    static void Read(std::string_view iJsonStr, JsonData& oJson);
    template <class T>
    static std::optional<T> ConvertFromJsonString(std::string_view iJsonStr) {  // nullopt for empty input
        if (iJsonStr.empty()) return std::nullopt;
        T made;
        Read(iJsonStr, made);
        return made;
    }
};

}  // namespace rail
