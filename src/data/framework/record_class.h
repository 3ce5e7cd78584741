#pragma once

#include <cstdint>
#include <new>
#include <span>
#include <typeinfo>

#include "base/object/object.h"

namespace rail {

struct ClassSlot;
struct Type;

// A field of a record or item class: where it lies and how its values enter and leave it.
struct RecordField {
    const char* name;
    const Type* type;
    std::uint32_t offset;
};

// What readers, scripts and tools know of a class of records, list items or tree nodes without
// its C++ type. The descriptions in records/ give one for each such class.
struct RecordClass {
    const char* name;
    const RecordClass* base;  // null below the root
    std::uint32_t size;
    // A fresh object, or a copy of `from`; in memory of its own when `place` is null.
    Object* (*make)(void* place, const Object* from);
    const std::type_info* type;
    ClassSlot* slot;
    std::span<const RecordField> fields = {};  // its own, in the order of their description
    // What a battle with such a record loads beforehand: references whose records add their own
    // needs, and paths. A field of list items is named with its list, "skillList/skillId".
    std::span<const char* const> preloads = {};

    bool IsA(const RecordClass& other) const {
        for (const RecordClass* described = this; described != nullptr; described = described->base) {
            if (described == &other) return true;
        }
        return false;
    }
};

template <class T>
Object* MakeAt(void* place, const Object* from) {
    if (place == nullptr) place = ::operator new(sizeof(T));
    return from == nullptr ? new (place) T() : new (place) T(static_cast<const T&>(*from));
}

}  // namespace rail
