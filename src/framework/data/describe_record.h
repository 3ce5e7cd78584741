#pragma once

#include <concepts>
#include <string_view>
#include <utility>

#include "base/registry/class_builder.h"
#include "framework/data/json_data.h"

namespace rail {

// Registers a record's serialized fields, in JSON order:
//
//     DescribeRecord<Weather>(classes, "ZR.Core.Weather")
//         .Field("rain", &Weather::rain)
//         .Field("station", &Weather::station, {.isOwn = true});
//
// Add any further script members to `members`. Also used for assets that contain records.
template <class T, class Base = void>
class DescribeRecord {
public:
    DescribeRecord(ClassRegistry& classes, std::string_view fullName) : members(classes.Add<T, Base>(fullName)) {
        recordRowsOf<T> = {.described = &ClassIn(slotOf<T>)};
        if constexpr (std::derived_from<T, JsonData>) AddOperations();
    }

    template <class C, class F>
    DescribeRecord& Field(std::string_view name, F C::*member, FieldMarks marks = {}) {
        members.Field(name, member);
        JsonData& (*asRecord)(void*) = nullptr;
        if constexpr (std::derived_from<F, JsonData>) {
            asRecord = [](void* place) -> JsonData& { return *static_cast<F*>(place); };
        }
        const class Field* added = recordRowsOf<T>.described->Fields().back();
        recordRowsOf<T>.rows.push_back({.field = added, .asRecord = asRecord, .marks = std::move(marks)});
        return *this;
    }

    ClassBuilder<T> members;

private:
    void AddOperations() {
        members.Property("Valid", &JsonData::Valid)
            .Property("Dirty", &JsonData::Dirty)
            .Method("ResetDirty", &JsonData::ResetDirty)
            .Method("Reset", &JsonData::Reset)
            .Method("Clear", &JsonData::Clear)
            .Method("ApplyData", +[](T& to, const T& from, bool isImport) { return to.ApplyData(from, isImport); },
                    {false})
            .Method("ToString", &JsonData::ToString);
    }
};

// Exposes a field of a nested record to scripts as a property of the outer class:
//
//     AddShortcut<&Station::weather, &Weather::rain>(members, "StationRain");
template <auto... Path, class T>
void AddShortcut(ClassBuilder<T>& members, std::string_view name) {
    using V = std::remove_cvref_t<decltype((std::declval<T&>().*....*Path))>;
    members.Property(
        name, +[](const T& self) -> V { return (self.*....*Path); },
        +[](T& self, V value) { (self.*....*Path) = std::move(value); });
}

}  // namespace rail
