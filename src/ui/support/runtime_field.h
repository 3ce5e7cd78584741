#pragma once

#include <utility>

#include "base/registry/class_builder.h"

namespace rail::ui {

// Offers scripts a member that, unlike a `Field`, isn't copied with its object or stored in templates:
//
//     .Property("IsGuide", GetField<&UIBase::IsGuide>, SetField<&UIBase::IsGuide>)
template <auto member>
struct RuntimeField;

template <class C, class F, F C::*member>
struct RuntimeField<member> {
    static F Get(const C& object) { return object.*member; }
    static void Set(C& object, F value) { object.*member = std::move(value); }
};

template <auto member>
inline constexpr auto GetField = &RuntimeField<member>::Get;
template <auto member>
inline constexpr auto SetField = &RuntimeField<member>::Set;

}  // namespace rail::ui
