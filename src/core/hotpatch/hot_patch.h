#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/object/ref.h"
#include "base/registry/convert.h"
#include "base/value/callable.h"

namespace rail {

// The line at the top of a patchable operation, made of the class's and the operation's own names
// and its arguments:
//
//     bool ScenePool::Unload(const SceneInfo& scene) {
//         HOT_PATCH(ScenePool, Unload, scene);
//
// When Lua has filled the operation's slot, that function runs instead. Else the patch of the class
// is asked at "beforeUnload", which may skip the operation and supply its result, and told at
// "afterUnload". While nothing at all is patched the line costs one branch that is never taken.
#define HOT_PATCH(CLASS, OPERATION, ...) RAIL_PATCHABLE(this, CLASS, OPERATION __VA_OPT__(, ) __VA_ARGS__)
#define HOT_PATCH_STATIC(CLASS, OPERATION, ...) RAIL_PATCHABLE(nullptr, CLASS, OPERATION __VA_OPT__(, ) __VA_ARGS__)

#define RAIL_PATCHABLE(SELF, CLASS, OPERATION, ...)                                      \
    if (::rail::PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) [[unlikely]] { \
        static constinit ::rail::PatchPoint patchPoint{#CLASS, #OPERATION};              \
        if (patchPoint.IsPatched()) {                                                    \
            const auto body = [&](auto&&... given) -> decltype(auto) {                   \
                return CLASS::OPERATION(std::forward<decltype(given)>(given)...);        \
            };                                                                           \
            return patchPoint.Run(SELF, body __VA_OPT__(, ) __VA_ARGS__);                \
        }                                                                                \
    }                                                                                    \
    static_assert(true)

// Whether a value can be handed to patches: what scripts can't know, they get as none.
template <class T>
inline constexpr bool isPatchable = std::is_copy_constructible_v<T> && requires { Convert<T>::kind; };
template <class R, class... A>
inline constexpr bool isPatchable<std::function<R(A...)>> =
    (std::is_void_v<R> || isPatchable<std::remove_cvref_t<R>>)&&(isPatchable<std::remove_cvref_t<A>> && ...);

// An argument on its way to the operation once more. What can only be moved was given to it for good.
template <class A>
decltype(auto) HandOn(A& argument) {
    using IsGiven = std::conjunction<std::negation<std::is_const<A>>, std::is_move_constructible<A>,
                                     std::negation<std::is_copy_constructible<A>>>;
    if constexpr (IsGiven::value) {
        return std::move(argument);
    } else {
        return (argument);
    }
}

class PatchPoint {
public:
    static inline std::atomic<bool> isAnyPatched = false;

    constexpr PatchPoint(const char* bdid, const char* operation) : _bdid(bdid), _operation(operation) {}

    // Lua's own implementation of an operation; an empty one gives the slot back.
    static void FillSlot(std::string_view bdid, std::string_view operation, const Shared<Callable>& function);
    static void OnPatchesChanged();  // to be called after each change, so that points look again

    bool IsPatched() const;

    // `body` calls the operation again, which then passes this point by. Kept out of line, so that operations need
    // no larger stack frame for it.
    template <class Body, class... A>
    [[gnu::noinline, gnu::cold]] decltype(auto) Run(const Object* self, const Body& body, A&... arguments) const {
        using Result = decltype(body(HandOn(arguments)...));
        const Value boxed[] = {BoxArgument(arguments)..., Value()};
        const std::span<const Value> values(boxed, sizeof...(A));
        if (const std::optional<Value> supplied = Before(self, values)) {
            if constexpr (std::is_void_v<Result>) {
                return;
            } else {
                return Supplied<Result>(*supplied);
            }
        }
        const Ref<const Object> link(self);  // it may end in its operation
        const Pass pass(*this);
        if constexpr (std::is_void_v<Result>) {
            body(HandOn(arguments)...);
            After(link.Get(), PatchArgument(link.Get(), values));
        } else {
            Result result = body(HandOn(arguments)...);
            After(link.Get(), BoxArgument(result));
            return static_cast<Result>(std::forward<Result>(result));
        }
    }

private:
    class Pass {  // opens the way for the next call of the operation on this thread
    public:
        explicit Pass(const PatchPoint& point);
        ~Pass();
    };

    // Lists and options are only handed on when scripts know what they are made of.
    static bool IsDescribed(const Type& type);

    template <class A>
    static Value BoxArgument(const A& argument) {
        if constexpr (std::is_same_v<A, Class>) {
            return Value(&argument);
        } else if constexpr (std::is_convertible_v<const A*, const Object*>) {
            return Value(&argument);
        } else if constexpr (std::is_convertible_v<A, std::string_view> && !std::is_same_v<A, String>) {
            return Value(std::string_view(argument));
        } else if constexpr (isPatchable<A>) {
            return IsDescribed(typeOf<A>) ? Convert<A>::Box(argument) : Value();
        } else {
            return {};
        }
    }
    template <class Result>
    static Result Supplied(const Value& value) {
        using Kept = std::remove_cvref_t<Result>;
        if constexpr (std::is_lvalue_reference_v<Result>) {
            static_assert(std::is_convertible_v<Kept*, const Object*>, "only objects can be supplied by reference");
            Kept* object = Convert<Kept*>::Unbox(value);
            if (object == nullptr) convert::ThrowNullArgument(*Convert<Kept*>::slot);
            return *object;
        } else if constexpr (isPatchable<Kept>) {
            return value.IsUndefined() ? Result() : Convert<Kept>::Unbox(value);
        } else {
            return Result();
        }
    }

    // What patches get: the one argument, a list of several, or the object itself when there is none.
    static Value PatchArgument(const Object* self, std::span<const Value> arguments);
    std::optional<Value> Before(const Object* self, std::span<const Value> arguments) const;
    void After(const Object* self, const Value& argumentOrResult) const;

    const char* _bdid;
    const char* _operation;
    mutable std::atomic<std::uint32_t> _known = 0;  // the change it last looked after, and whether it was patched then
};

}  // namespace rail
