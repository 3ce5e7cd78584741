#include "base/text/string.h"

#include <cstdlib>
#include <cstring>
#include <limits>
#include <new>

#include "base/error/exception.h"

namespace rail {

String::String(std::string_view text) {
    if (text.size() > std::numeric_limits<std::uint32_t>::max()) {
        throw OverflowException("text of " + std::to_string(text.size()) + " bytes is longer than a String can be");
    }
    void* memory = std::malloc(sizeof(Body) + text.size());
    if (memory == nullptr) throw std::bad_alloc();
    _body = ::new (memory) Body{.owners = 1, .size = static_cast<std::uint32_t>(text.size()), .text = {}};
    if (!text.empty()) std::memcpy(_body->text, text.data(), text.size());
    _body->text[text.size()] = '\0';
}

String::String(const char* text) {
    if (text != nullptr) *this = String(std::string_view(text));
}

void String::Free(Body* body) { std::free(body); }

}  // namespace rail
