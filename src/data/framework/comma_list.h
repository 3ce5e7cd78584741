#pragma once

#include <initializer_list>
#include <string_view>

#include "base/text/number_text.h"

namespace rail {

// Parses a list such as "1,20.5,x". A number whose part is missing or invalid is left unchanged.
template <class T>
void ReadCommaList(std::string_view text, std::initializer_list<T*> numbers) {
    for (T* number : numbers) {
        const std::size_t comma = text.find(',');
        *number = TryParse<T>(text.substr(0, comma)).value_or(*number);
        if (comma == std::string_view::npos) return;
        text.remove_prefix(comma + 1);
    }
}

}  // namespace rail
