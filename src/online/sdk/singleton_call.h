#pragma once

#include <utility>

#include "base/object/ref.h"

namespace rail::online {

// Offers scripts a singleton's method as a static function:
//
//     .Static("MainPay", onInstance<&PayMgr::MainPay>)
template <auto method>
struct SingletonCall;

template <class C, class R, class... A, R (C::*method)(A...)>
struct SingletonCall<method> {
    static R Call(A... arguments) { return (*Ref(C::Instance()).*method)(std::forward<A>(arguments)...); }
};

template <auto method>
inline constexpr auto onInstance = &SingletonCall<method>::Call;

}  // namespace rail::online
