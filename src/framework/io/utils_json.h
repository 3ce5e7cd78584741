#pragma once

#include <optional>
#include <string_view>

#include "framework/data/json_data.h"

namespace rail {

// Records as JSON: a member for each stored field, under its name; enumerations as numbers.
class UtilsJson {
public:
    static String ConvertToJsonString(const JsonData& iJson, bool iPretty);  // null for a record that isn't valid
    // Members that are missing keep the record's values. Throws Format, with the place or the member's name.
    static void Read(std::string_view iJsonStr, JsonData& oJson);
    template <class T>
    static std::optional<T> ConvertFromJsonString(std::string_view iJsonStr) {  // none for no text
        if (iJsonStr.empty()) return std::nullopt;
        T made;
        Read(iJsonStr, made);
        return made;
    }
};

}  // namespace rail
