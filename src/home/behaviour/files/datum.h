#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.h"

namespace rail::home::ai {

// The contents of a tree file, independent of its form.
struct Datum {
    enum class Kind : std::uint8_t {
        Scalar,    // null, a bool, a number or a string
        Instance,  // a new object of the class named by `scalar`
        Struct,    // members for the object that is already there
        Array,
    };
    static constexpr int maxDepth = 256;  // everything that walks a tree recurses

    Kind kind = Kind::Scalar;
    rail::Value scalar{};
    std::vector<Datum> items{};  // members or elements
    String name{};               // if it is a member
    std::size_t position = 0;    // in a binary file
};

// An object whose first member is "__type" is an instance. Throws FormatException.
Datum ParseTreeJson(std::string_view text);
std::string WriteTreeJson(const Datum& root);

// Throws if the bytes are damaged; `position` is then where reading stopped.
Datum ParseTreeBinary(std::string_view bytes, std::size_t& position);
std::string WriteTreeBinary(const Datum& root);  // throws if a string or list is too long for the format

}  // namespace rail::home::ai
