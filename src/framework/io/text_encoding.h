#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

// Converts between UTF-8 and a named character set used in files.
class TextEncoding {
public:
    TextEncoding() = default;                      // UTF-8
    explicit TextEncoding(std::string_view name);  // "gb2312", "utf-16" …; throws ArgumentException if unknown

    String ToBytes(std::string_view text) const;
    String ToText(std::string_view bytes) const;
    // Returns how many bytes the first `units` UTF-16 code units take.
    std::size_t SizeOf(std::string_view bytes, std::size_t units) const;

    // Decodes a text file according to its byte order mark, or as UTF-8 if it has none.
    static String ReadWhole(std::string_view file);

private:
    std::string _name;  // empty for UTF-8
};

}  // namespace rail
