#pragma once

#include <cstdint>
#include <new>
#include <span>
#include <typeinfo>

#include "base/object/object.h"

namespace rail {

struct ClassSlot;
struct Type;

// A field of a record or item class: its location and how to read and write it.
struct RecordField {
    const char* name;
    const Type* type;
    std::uint32_t offset;
};

// Reflection data for a record, list item or tree node class, used by readers, scripts and tools. Generated from
// records/.
struct RecordClass {
    const char* name;
    const RecordClass* base;  // null if derived directly from the root
    std::uint32_t size;
    // Constructs an object, or a copy of `from`, at `place`. Allocates if `place` is null.
    Object* (*make)(void* place, const Object* from);
    const std::type_info* type;
    ClassSlot* slot;
    std::span<const RecordField> fields = {};  // without inherited ones, in declaration order
    // The fields to preload for a battle: resource paths, and references whose records add their own. A field of a list
    // item is written "skillList/skillId".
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
