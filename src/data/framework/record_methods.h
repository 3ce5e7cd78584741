#pragma once

#include "base/registry/class_builder.h"

namespace rail {

// Lets scripts call functions as methods of a record class, whose fields come from records/:
//
//     RecordMethods<LevelCA>().Method("GetDrops", GetDrops);
template <class T>
class RecordMethods : ClassBuilderBase {
public:
    RecordMethods() : ClassBuilderBase(const_cast<Class&>(ClassIn(slotOf<T>))) {}

    template <class R>
    RecordMethods& Method(std::string_view name, R (*function)(const T& record)) {
        AddMethod(name, signature::ofExtension<const T, R>, signature::Pack(function), {}, Scope::Instance);
        return *this;
    }
};

}  // namespace rail
