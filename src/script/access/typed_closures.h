#pragma once

#include <functional>
#include <type_traits>
#include <utility>

#include "base/registry/signature.h"
#include "script/access/argument_fitting.h"
#include "script/access/closures.h"

namespace rail::as3r {

namespace typed_closure {

// How many of the given arguments are passed on; the other parameters are undefined. Scripts rely on the quirks: with
// two parameters and three arguments, `apply` passes none and `call` passes one. `call` without arguments throws
// OutOfRangeException.
std::size_t TakenByApply(std::size_t arity, std::size_t given);
std::size_t TakenByCall(std::size_t arity, std::size_t given);

template <class A>
Argument<A> Take(std::span<const Value> args, std::size_t taken, std::size_t at) {
    using Kept = typename Argument<A>::Kept;
    constexpr ValueKind kind = Convert<Kept>::kind;
    constexpr bool isConverted = kind >= ValueKind::Bool && kind <= ValueKind::Text && !std::is_enum_v<Kept>;
    if (at >= taken) return Argument<A>(Value::Undefined());
    if constexpr (isConverted) {
        if (args[at].Kind() != kind) return Argument<A>(ChangeType(kind, args[at]));
    }
    return Argument<A>(args[at]);
}

}  // namespace typed_closure

// A C++ function with up to three typed parameters, called without reflection.
template <class R, class... A>
class TypedClosure final : public MethodClosure {
public:
    TypedClosure(const Ref<Object>& self, String funcName, std::function<R(A...)> delegate)
        : MethodClosure(self, std::move(funcName), sizeof...(A)), _delegate(std::move(delegate)) {}

private:
    static_assert(sizeof...(A) <= 3);

    Value RunWithDefaults(const Value&) override { return Run({}, 0); }
    Value RunApply(const Value&, std::span<const Value> args) override {
        return Run(args, typed_closure::TakenByApply(sizeof...(A), args.size()));
    }
    Value RunCall(const Value&, std::span<const Value> args) override {
        return Run(args, typed_closure::TakenByCall(sizeof...(A), args.size()));
    }

    Value Run([[maybe_unused]] std::span<const Value> args, [[maybe_unused]] std::size_t taken) {
        return [&]<std::size_t... I>(std::index_sequence<I...>) -> Value {
            if constexpr (std::is_void_v<R>) {
                _delegate(typed_closure::Take<A>(args, taken, I).Get()...);
                return {};
            } else {
                return signature::BoxResult<R>(_delegate(typed_closure::Take<A>(args, taken, I).Get()...));
            }
        }(std::index_sequence_for<A...>());
    }

    std::function<R(A...)> _delegate;
};

using ActionClosure0 = TypedClosure<void>;
template <class T>
using ActionClosure1 = TypedClosure<void, T>;
template <class T1, class T2>
using ActionClosure2 = TypedClosure<void, T1, T2>;
template <class T1, class T2, class T3>
using ActionClosure3 = TypedClosure<void, T1, T2, T3>;
template <class R>
using FunctionClosure0 = TypedClosure<R>;
template <class T, class R>
using FunctionClosure1 = TypedClosure<R, T>;
template <class T1, class T2, class R>
using FunctionClosure2 = TypedClosure<R, T1, T2>;
template <class T1, class T2, class T3, class R>
using FunctionClosure3 = TypedClosure<R, T1, T2, T3>;

// Creates a closure over a method of its owner: MakeClosure(*this, "onData", &Reader::onData). Calling it after the
// owner is destroyed throws NullReferenceException.
template <class T, class C, class R, class... A>
Shared<TypedClosure<R, A...>> MakeClosure(T& self, String funcName, R (C::*method)(A...)) {
    return MakeShared<TypedClosure<R, A...>>(
        Ref<Object>(self), std::move(funcName),
        [owner = Ref<T>(self), method](A... a) -> R { return ((*owner).*method)(std::forward<A>(a)...); });
}

}  // namespace rail::as3r
