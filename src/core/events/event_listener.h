#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <span>
#include <string>
#include <type_traits>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/registry/convert.h"
#include "base/value/callable.h"

namespace rail {

// The argument types of a listener or of a broadcast. One of these exists for each list of types.
struct EventSignature {
    std::span<const Type* const> arguments;

    // A listener for a base class also hears of its subclasses.
    bool Accepts(const EventSignature& sent) const;
    std::string Name() const;  // "Action(Unit, int32)"
};

namespace event {

template <class A>
inline constexpr bool isObjectPointer = std::is_pointer_v<A> && std::is_convertible_v<A, const Object*>;

template <class... A>
inline constexpr std::array<const Type*, sizeof...(A) + 1> argumentTypes = {&typeOf<A>..., nullptr};

template <class... A>
inline constexpr EventSignature signature{.arguments = {argumentTypes<A...>.data(), sizeof...(A)}};

// Objects travel as pointers to the root class, so that a listener may name another class than the sender.
template <class A>
using Sent = std::conditional_t<isObjectPointer<A>, Object*, A>;

template <class A>
A Received(const void* place) {
    if constexpr (isObjectPointer<A>) {
        return static_cast<A>(*static_cast<Object* const*>(place));
    } else {
        return *static_cast<const A*>(place);
    }
}

}  // namespace event

// A method of an object, or a script's function, that hears an event. Two are equal when both their
// object and their method are.
class EventListener {
public:
    template <class T, class C, class... A>
    EventListener(T& target, void (C::*method)(A...))
        : signature(&event::signature<std::remove_cvref_t<A>...>), _target(target) {
        static_assert(sizeof(method) <= sizeof(_method));
        const auto ofTarget = static_cast<void (T::*)(A...)>(method);
        std::memcpy(&_method, &ofTarget, sizeof(ofTarget));
        _call = [](const EventListener& listener, Object& object, const void* const* arguments) {
            void (T::*called)(A...);
            std::memcpy(&called, &listener._method, sizeof(called));
            [&]<std::size_t... I>(std::index_sequence<I...>) {
                (static_cast<T&>(object).*called)(event::Received<std::remove_cvref_t<A>>(arguments[I])...);
            }(std::index_sequence_for<A...>());
        };
    }
    explicit EventListener(Shared<Callable> function) : _function(std::move(function)) {}

    void Call(const EventSignature& sent, const void* const* arguments) const;
    friend bool operator==(const EventListener& a, const EventListener& b) {
        return a._target == b._target && a._function == b._function && a._method == b._method;
    }

    const EventSignature* signature = nullptr;  // none for scripts: they take what comes

private:
    Ref<Object> _target;  // one that ended without removing itself hears nothing
    std::array<std::byte, 2 * sizeof(void*)> _method{};
    void (*_call)(const EventListener&, Object&, const void* const*) = nullptr;
    Shared<Callable> _function;
};

}  // namespace rail
