/*
 * Turns a pointer to a service's field or method into plain static functions that scripts can be
 * given. `ServiceMember` picks a specialization by the member's type, and the constants at the end
 * name the resulting function pointers. The service is looked up at each call, so registering
 * needs no running engine.
 */
#pragma once

#include <utility>

#include "engine/time/service.h"

namespace rail::engine {

// Exposes a service's members to scripts as static members:
//
//     classes.Add<Screen>("Engine.Screen")
//         .StaticProperty("sleepTimeout", readService<&Screen::sleepTimeout>, writeService<&Screen::sleepTimeout>)
//         .Static("SetResolution", callService<&Screen::SetResolution>)
template <auto member>
struct ServiceMember;

// A pointer to a method also matches `F S::*`, with a function type as `F`, so the constraint
// keeps methods out of this case.
template <class S, class F, F S::*member>
    requires std::is_object_v<F>
struct ServiceMember<member> {
    static const F& Read() { return S::Get().*member; }
    static void Write(const F& value) { S::Get().*member = value; }
};

template <class S, class R, class... A, R (S::*method)(A...)>
struct ServiceMember<method> {
    static R Call(A... arguments) { return (S::Get().*method)(std::forward<A>(arguments)...); }
};

template <class S, class R, class... A, R (S::*method)(A...) const>
struct ServiceMember<method> {
    static R Call(A... arguments) { return (S::Get().*method)(std::forward<A>(arguments)...); }
};

template <auto field>
inline constexpr auto readService = &ServiceMember<field>::Read;
template <auto field>
inline constexpr auto writeService = &ServiceMember<field>::Write;
template <auto method>
inline constexpr auto callService = &ServiceMember<method>::Call;

}  // namespace rail::engine
