#pragma once

#include <utility>

#include "base/object/ref.h"
#include "base/registry/class_builder.h"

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

// Registers methods of a singleton on its own class and, as static functions of the same names, on its face for
// scripts:
//
//     SingletonAndFace{manager, face}.Add<&PayMgr::MainPay>("MainPay").Add<&PayMgr::MainConsume>("MainConsume");
template <class T, class Face>
struct SingletonAndFace {
    template <auto method>
    const SingletonAndFace& Add(const char* name) const {
        singleton.Method(name, method);
        face.Static(name, onInstance<method>);
        return *this;
    }

    ClassBuilder<T>& singleton;
    ClassBuilder<Face>& face;
};
// Clang deduces an aggregate's arguments only since version 17.
template <class T, class Face>
SingletonAndFace(ClassBuilder<T>&, ClassBuilder<Face>&) -> SingletonAndFace<T, Face>;

}  // namespace rail::online
