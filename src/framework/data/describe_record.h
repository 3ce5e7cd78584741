#pragma once

#include <concepts>
#include <string_view>
#include <utility>

#include "base/registry/class_builder.h"
#include "framework/data/json_data.h"

namespace rail {

// The rows of a record, one for each field that files keep, in the order of its JSON:
//
//     DescribeRecord<Weather>(classes, "ZR.Core.Weather")
//         .Field("rain", &Weather::rain)
//         .Field("station", &Weather::station, {.isOwn = true});
//
// What scripts may reach besides is added to `members`. Assets that keep records have such rows too.
template <class T, class Base = void>
class DescribeRecord {
public:
    DescribeRecord(ClassRegistry& classes, std::string_view fullName) : members(classes.Add<T, Base>(fullName)) {
        recordRowsOf<T> = {.described = &ClassIn(slotOf<T>)};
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
};

// A value of a record within the class, for scripts that know it as the class's own:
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
