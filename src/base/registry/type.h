#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/registry/class_slot.h"
#include "base/value/value.h"

namespace rail {

// How well a value matches a parameter or member type. Used for overload resolution.
enum class Fit : std::uint8_t {
    None,
    Converted,
    Close,  // an integer of another width, or float for double
    Exact,
};

// Returns the slot's class. Throws if it isn't registered.
const Class& ClassIn(const ClassSlot& slot);

// Run-time description of a C++ type: how to read it from memory as a `Value` and write it back.
struct Type {
    ValueKind kind;  // of the result of `read`; Null if it varies
    Value (*read)(const void* place);
    void (*write)(void* place, const Value& value);  // throws, without writing, if the value doesn't convert
    Fit (*fit)(const Value& value);
    const ClassSlot* slot = nullptr;  // for objects, structs and enums
    const Type* element = nullptr;    // a list's element type or a map's value type
    const Type* key = nullptr;        // for maps
    std::uint32_t plainSize = 0;      // the size of a trivially copyable value type, else 0

    std::string Name() const;  // "int32", "text", "list of Vector3"
};

// A boxed struct, so that a `Value` can hold it.
class Box : public Object {
public:
    Box() : Object(Category::Struct) {}
    virtual void* Content() = 0;
};

// Returns the `self` pointer for member access: the boxed struct, or else the object.
void* SelfOf(const Value& value);

}  // namespace rail
