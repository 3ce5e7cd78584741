#pragma once

#include <utility>

namespace rail::battle {

// Wraps a method for scripts, which may call it at any time. `check(object)` throws when the method can't run yet.
template <auto check, auto method>
struct CheckedMethod;

template <auto check, class T, class R, class... A, R (T::*method)(A...)>
struct CheckedMethod<check, method> {
    static R Call(T& object, A... arguments) {
        check(object);
        return (object.*method)(std::forward<A>(arguments)...);
    }
};

template <auto check, class T, class R, class... A, R (T::*method)(A...) const>
struct CheckedMethod<check, method> {
    static R Call(T& object, A... arguments) {
        check(object);
        return (object.*method)(std::forward<A>(arguments)...);
    }
};

}  // namespace rail::battle
