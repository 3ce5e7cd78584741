#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail::battle {

// Reads the "#"-separated fields of a replay string or lock-step line, one after the other. Both come from outside, so
// a field that is missing, malformed or out of range throws a FormatException with its name and position.
class FieldReader {
public:
    FieldReader(std::string_view what, std::string_view text);

    void Field(const char* name, String& value);
    void Field(const char* name, bool& value);
    void Field(const char* name, std::int32_t& value);
    void Field(const char* name, std::int64_t& value);
    template <class T>
    void Field(const char* name, T& value, std::int64_t min, std::int64_t max) {
        Field(name, value);
        if (value < min || value > max) FailRange(name, value, min, max);
    }
    // The number of records that follow, each of `fieldsEach` fields.
    std::size_t Count(const char* name, std::size_t fieldsEach);
    std::string_view Next(const char* name);

private:
    template <class T>
    T Parsed(const char* name, const char* expected);
    [[noreturn]] void FailRange(const char* name, std::int64_t value, std::int64_t min, std::int64_t max) const;
    [[noreturn]] void Fail(const char* name, const std::string& reason) const;

    std::string_view _what;
    std::string_view _rest;
    std::size_t _count;  // of all fields
    std::size_t _read = 0;
};

}  // namespace rail::battle
