#pragma once

#include <array>
#include <cstring>
#include <span>
#include <string>
#include <type_traits>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/registry/convert.h"
#include "base/value/callable.h"

namespace rail {

// The argument types of a listener or a broadcast. There is one instance per type list.
struct EventSignature {
    std::span<const Type* const> arguments;

    std::string Name() const;  // "Action(Unit, int32)"
};

namespace event {

template <class A>
constexpr const Type* ArgumentType() {
    static_assert(sizeof(std::remove_pointer_t<A>) != 0, "include the classes of the event's arguments");
    return &typeOf<A>;
}

template <class... A>
inline constexpr std::array<const Type*, sizeof...(A) + 1> argumentTypes = {ArgumentType<A>()..., nullptr};

template <class... A>
inline constexpr EventSignature signature{.arguments = {argumentTypes<A...>.data(), sizeof...(A)}};

}  // namespace event

// A bound method or a script function. Two listeners are equal if both object and method are.
class EventListener {
public:
    template <class T, class C, class... A>
    EventListener(T& target, void (C::*method)(A...))
        : signature(&event::signature<std::remove_cvref_t<A>...>), _target(target) {
        static_assert(sizeof(method) <= sizeof(_method));
        const auto ofTarget = static_cast<void (T::*)(A...)>(method);
        std::memcpy(&_method, &ofTarget, sizeof(ofTarget));
        _call = [](const EventListener& listener, Object& object, [[maybe_unused]] const void* const* arguments) {
            void (T::*called)(A...);
            std::memcpy(&called, &listener._method, sizeof(called));
            [&]<std::size_t... I>(std::index_sequence<I...>) {
                (static_cast<T&>(object).*called)(*static_cast<const std::remove_cvref_t<A>*>(arguments[I])...);
            }(std::index_sequence_for<A...>());
        };
    }
    explicit EventListener(Shared<Callable> function) : _function(std::move(function)) {}

    void Call(const EventSignature& sent, const void* const* arguments) const;
    friend bool operator==(const EventListener& a, const EventListener& b) {
        return a._target == b._target && a._function == b._function && a._method == b._method;
    }

    const EventSignature* signature = nullptr;  // null for scripts, which accept any arguments

private:
    Ref<Object> _target;  // an expired target is skipped
    std::array<std::byte, 2 * sizeof(void*)> _method{};
    void (*_call)(const EventListener&, Object&, const void* const*) = nullptr;
    Shared<Callable> _function;
};

}  // namespace rail
