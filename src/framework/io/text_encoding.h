#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

// How texts stand in files as bytes, by the name of a character set. In memory they are always UTF-8.
class TextEncoding {
public:
    TextEncoding() = default;                      // UTF-8
    explicit TextEncoding(std::string_view name);  // "gb2312", "utf-16" …; throws Argument for an unknown one

    String ToBytes(std::string_view text) const;
    String ToText(std::string_view bytes) const;
    // How many of the bytes make the first so many UTF-16 units.
    std::size_t SizeOf(std::string_view bytes, std::size_t units) const;

    // A file that people may have edited: what its byte-order mark says, else UTF-8.
    static String ReadWhole(std::string_view file);

private:
    std::string _name;  // empty for UTF-8
};

}  // namespace rail
