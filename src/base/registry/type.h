#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/registry/class_slot.h"
#include "base/value/value.h"

namespace rail {

// How well a value suits a parameter or member; overloads are chosen by it.
enum class Fit : std::uint8_t {
    None,
    Converted,
    Close,  // an integer for an integer of another width, a float for a double
    Exact,
};

// The class of a type known at compile time; throws if no room has described it.
const Class& ClassIn(const ClassSlot& slot);

// A C++ type as members use it: how its values leave a place in memory and enter it again.
struct Type {
    ValueKind kind;  // of what `read` gives; null when that depends on the content
    Value (*read)(const void* place);
    void (*write)(void* place, const Value& value);  // throws and leaves the place alone if the value doesn't fit
    Fit (*fit)(const Value& value);
    const ClassSlot* slot = nullptr;  // of objects, structs and enumerations
    const Type* element = nullptr;    // of lists, and of maps their value type
    const Type* key = nullptr;        // of maps
    std::uint32_t plainSize = 0;      // of value types whose bytes are all there is to copy; 0 for all else

    std::string Name() const;  // "int32", "text", "list of Vector3"
};

// A value type in a box of its own, so that values can hold it.
class Box : public Object {
public:
    Box() : Object(Nature::Struct) {}
    virtual void* Content() = 0;
};

// What members of a class take as `self`: the struct in its box, else the object.
void* SelfOf(const Value& value);

}  // namespace rail
