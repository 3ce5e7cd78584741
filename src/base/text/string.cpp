/*
 * Creates and frees the block behind a String, which holds the owner count, the size and the
 * characters in a single allocation.
 */
#include "base/text/string.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <new>

#include "base/error/exception.h"

namespace rail {

String::String(std::string_view text) : String(text, {}) {}

String::String(std::string_view text, std::string_view more) {
    const std::size_t size = text.size() + more.size();
    if (size > std::numeric_limits<std::uint32_t>::max()) {
        throw OverflowException("text of " + std::to_string(size) + " bytes is longer than a String can be");
    }
    // Body already contains one char of text, which leaves room for the terminating zero.
    void* memory = std::malloc(sizeof(Body) + size);
    if (memory == nullptr) throw std::bad_alloc();
    _body = ::new (memory)
        Body{.owners = 1, .size = static_cast<std::uint32_t>(size), .localOwners = 0, .nameNumber = 0, .text = {}};
    std::copy(more.begin(), more.end(), std::copy(text.begin(), text.end(), _body->text));
    _body->text[size] = '\0';
}

String::String(const char* text) {
    // A null pointer leaves _body null, while "" gets a body of size 0, so the two stay distinct.
    if (text != nullptr) *this = String(std::string_view(text));
}

// Pairs with the malloc in the constructor. Drop calls it when the last owner goes.
void String::Free(Body* body) { std::free(body); }

}  // namespace rail
