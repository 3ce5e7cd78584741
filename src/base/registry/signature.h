/*
 * Lets C++ functions of differing types be called in one way, with a span of `Value` in and a
 * `Value` out. `Pack` keeps the function pointer's bytes in a `MethodBody`, and `of` or
 * `ofExtension` supplies the `Signature` whose thunk restores the pointer, converts the values
 * through `Argument`, makes the call and boxes the result. A body doesn't record its function
 * type, so it must be paired with the signature of that same type. `Invoke` doesn't check the
 * count: the span needs one value per parameter, with variadic values already packed into one.
 */
#pragma once

#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/registry/class.h"
#include "base/registry/convert.h"

namespace rail {

// The last parameter of a variadic method.
using Rest = std::span<const Value>;

// Converts a value to one parameter and holds any temporary for the duration of the call.
template <class A>
class Argument {
public:
    using Kept = std::remove_cvref_t<A>;
    explicit Argument(const Value& value) : _kept(Convert<Kept>::Unbox(value)) {}
    A Get() {
        // What a callee changes through a non-const reference is the kept copy, which ends with
        // the call.
        if constexpr (std::is_lvalue_reference_v<A>) {
            return _kept;
        } else {
            // Moving empties `_kept` for types that support it, so `Get` is meant to be called
            // once.
            return std::move(_kept);
        }
    }

private:
    Kept _kept;
};

// Object references refer to the object itself, not to a copy. Null is refused in the constructor,
// so the function is never entered with a reference to nothing.
template <class A>
    requires(std::is_reference_v<A> && std::is_convertible_v<std::remove_reference_t<A>*, const Object*>)
class Argument<A> {
public:
    using Kept = std::remove_reference_t<A>*;
    explicit Argument(const Value& value) : _object(Convert<Kept>::Unbox(value)) {
        if (_object == nullptr) convert::ThrowNullArgument(*Convert<Kept>::slot);
    }
    A Get() { return *_object; }

private:
    Kept _object;
};

template <>
class Argument<const Class&> {
public:
    using Kept = const Class*;
    explicit Argument(const Value& value) : _class(Convert<Kept>::Unbox(value)) {
        if (_class == nullptr) convert::ThrowNullClass();
    }
    const Class& Get() { return *_class; }

private:
    Kept _class;
};

template <>
class Argument<std::string_view> {
public:
    using Kept = String;
    // The view needs a `String` that outlives the conversion. A callee that wants the text after
    // the call must copy it.
    explicit Argument(const Value& value) : _text(convert::TextOf(value)) {}
    std::string_view Get() { return _text; }

private:
    String _text;
};

template <>
class Argument<Rest> {
public:
    using Kept = Shared<ValueList>;  // `Method::Call` packs the variadic arguments into one list
    // The cast is unchecked, so the value must hold a `ValueList`.
    explicit Argument(const Value& value) : _values(static_cast<ValueList*>(value.GetObject())) {}
    Rest Get() { return _values->items; }

private:
    Kept _values;
};

namespace signature {

template <class F>
MethodBody Pack(F function) {
    static_assert(sizeof(F) <= sizeof(MethodBody));
    MethodBody body{};
    std::memcpy(&body, &function, sizeof(F));
    return body;
}

template <class F>
F Unpack(const MethodBody& body) {
    F function;
    std::memcpy(&function, &body, sizeof(F));
    return function;
}

// Objects returned by lvalue reference are wrapped by address and keep their identity; those
// returned by value move into a new shared object.
template <class R>
Value BoxResult(R&& result) {
    using Kept = std::remove_cvref_t<R>;
    if constexpr (std::is_convertible_v<Kept*, const Object*>) {
        if constexpr (std::is_lvalue_reference_v<R>) {
            return Value(&result);
        } else {
            return MakeShared<Kept>(std::move(result));  // ownership passes to the caller
        }
    } else if constexpr (std::is_same_v<Kept, std::string_view>) {
        return Value(result);
    } else {
        return Convert<Kept>::Box(result);
    }
}

// The cases must mirror those of `BoxResult`, or the declared type would disagree with the boxed
// value. Objects are described by their pointer type, as in `Argument`.
template <class R>
constexpr const Type* ResultType() {
    using Kept = std::remove_cvref_t<R>;
    if constexpr (std::is_void_v<R>) {
        return nullptr;
    } else if constexpr (std::is_convertible_v<Kept*, const Object*>) {
        return &typeOf<Kept*>;
    } else if constexpr (std::is_same_v<Kept, std::string_view>) {
        return &typeOf<String>;
    } else {
        return &typeOf<Kept>;
    }
}

// Calls `call` with the values converted to A...
template <class R, class... A, class Call, std::size_t... I>
[[gnu::always_inline]] inline Value Invoke([[maybe_unused]] std::span<const Value> values, const Call& call,
                                           std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>) {
        call(Argument<A>(values[I]).Get()...);
        return {};
    } else {
        // The `Argument` temporaries live until the end of this statement, so a result that refers
        // into one of them is still valid while it is boxed.
        return BoxResult<R>(call(Argument<A>(values[I]).Get()...));
    }
}

// An array can't have zero elements, hence the extra null. `Make` leaves it out of the span: two
// parameters give an array of three and a span of two.
template <class... A>
inline constexpr const Type* parameterTypes[sizeof...(A) + 1] = {&typeOf<typename Argument<A>::Kept>..., nullptr};

template <class R, class... A>
constexpr Signature Make(Value (*invoke)(const MethodBody&, void*, std::span<const Value>)) {
    return {
        .invoke = invoke,
        .result = ResultType<R>(),
        .parameters = {parameterTypes<A...>, sizeof...(A)},
        .hasRest = (false || ... || std::is_same_v<A, Rest>),
    };
}

// The thunk for functions of type F. Not a lambda: there are thousands, and a lambda would cost the compiler two more
// functions each.
template <class F>
struct Caller;

template <class C, class R, class... A>
struct Caller<R (C::*)(A...)> {
    static Value Call(const MethodBody& body, void* self, Rest values) {
        const auto method = Unpack<R (C::*)(A...)>(body);
        // `self` must be the address of the `C` itself, since a cast from `void*` can't adjust for
        // a base class.
        const auto call = [&](A... a) -> R { return (static_cast<C*>(self)->*method)(std::forward<A>(a)...); };
        return Invoke<R, A...>(values, call, std::index_sequence_for<A...>());
    }
};

template <class C, class R, class... A>
struct Caller<R (C::*)(A...) const> {
    static Value Call(const MethodBody& body, void* self, Rest values) {
        const auto method = Unpack<R (C::*)(A...) const>(body);
        const auto call = [&](A... a) -> R { return (static_cast<const C*>(self)->*method)(std::forward<A>(a)...); };
        return Invoke<R, A...>(values, call, std::index_sequence_for<A...>());
    }
};

template <class R, class... A>
struct Caller<R (*)(A...)> {
    static Value Call(const MethodBody& body, void*, Rest values) {
        return Invoke<R, A...>(values, Unpack<R (*)(A...)>(body), std::index_sequence_for<A...>());
    }
};

// Calls a free function as a method of its first parameter.
template <class C, class R, class... A>
struct ExtensionCaller {
    static Value Call(const MethodBody& body, void* self, Rest values) {
        const auto function = Unpack<R (*)(C&, A...)>(body);
        const auto call = [&](A... a) -> R { return function(*static_cast<C*>(self), std::forward<A>(a)...); };
        return Invoke<R, A...>(values, call, std::index_sequence_for<A...>());
    }
};

// One instance per signature, shared by all Object classes: their member functions are all called through `Object`.
template <class F>
inline constexpr Signature of{};

template <class C, class R, class... A>
inline constexpr Signature of<R (C::*)(A...)> = Make<R, A...>(Caller<R (C::*)(A...)>::Call);

template <class C, class R, class... A>
inline constexpr Signature of<R (C::*)(A...) const> = Make<R, A...>(Caller<R (C::*)(A...) const>::Call);

template <class R, class... A>
inline constexpr Signature of<R (*)(A...)> = Make<R, A...>(Caller<R (*)(A...)>::Call);

// `C` isn't among the parameters, so a function taking `(C&, float)` is described with one
// parameter, just like a member function taking a float.
template <class C, class R, class... A>
inline constexpr Signature ofExtension = Make<R, A...>(ExtensionCaller<C, R, A...>::Call);

}  // namespace signature

}  // namespace rail
