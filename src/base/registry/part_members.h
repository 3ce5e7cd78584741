#pragma once

#include <cstddef>
#include <cstring>
#include <utility>

namespace rail {

namespace part {

template <auto method, auto place, class = decltype(method), class = decltype(place)>
struct Forward;
template <auto method, auto place, class P, class T, class R, class... A>
struct Forward<method, place, R (P::*)(A...), P T::*> {
    static R Call(T& whole, A... arguments) { return (whole.*place.*method)(std::forward<A>(arguments)...); }
};
template <auto method, auto place, class P, class T, class R, class... A>
struct Forward<method, place, R (P::*)(A...) const, P T::*> {
    static R Call(T& whole, A... arguments) { return (whole.*place.*method)(std::forward<A>(arguments)...); }
};

}  // namespace part

// Register a member of an object that lies in a field as if it were a member of the class itself:
//
//     .Method("OpenHome", OfPart<&CameraModes::OpenHome, &HomeManager::cameraModes>)
//     .Field("isTween", FieldOfPart(&CameraModes::isTween, &HomeManager::cameraModes))
template <auto method, auto place>
inline constexpr auto OfPart = part::Forward<method, place>::Call;

template <class F, class P, class T>
F T::*FieldOfPart(F P::*field, P T::*place) {
    std::ptrdiff_t inner, outer;  // a data member pointer is an offset on all supported compilers
    static_assert(sizeof(field) == sizeof(inner) && sizeof(place) == sizeof(outer));
    std::memcpy(&inner, &field, sizeof(inner));
    std::memcpy(&outer, &place, sizeof(outer));
    outer += inner;
    F T::*member;
    std::memcpy(&member, &outer, sizeof(member));
    return member;
}

}  // namespace rail
