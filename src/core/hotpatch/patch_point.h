#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/object/ref.h"
#include "base/registry/convert.h"
#include "base/value/callable.h"

namespace rail {

namespace patch {

// Whether a value can be passed to a patch. Patches get null in place of the others.
template <class T>
inline constexpr bool isConvertible = std::is_copy_constructible_v<T> && requires { Convert<T>::kind; };
template <class R, class... A>
inline constexpr bool isConvertible<std::function<R(A...)>> =
    (std::is_void_v<R> || isConvertible<std::remove_cvref_t<R>>)&&(isConvertible<std::remove_cvref_t<A>> && ...);

bool IsDescribed(const Type* type);  // false if it is, or contains, a struct that scripts don't know

template <class T>
Value Box(const void* place) {
    const T& value = *static_cast<const T*>(place);
    if constexpr (std::is_pointer_v<T> && std::is_class_v<std::remove_pointer_t<T>>) {
        static_assert(sizeof(*value) != 0, "include the argument's class: a patch can't be given an incomplete one");
    }
    if constexpr (std::is_same_v<T, Class> || std::is_convertible_v<const T*, const Object*>) {
        return Value(&value);
    } else if constexpr (std::is_convertible_v<T, std::string_view> && !std::is_same_v<T, String>) {
        return Value(std::string_view(value));
    } else if constexpr (!isConvertible<T>) {
        return {};
    } else if constexpr (Convert<T>::kind == ValueKind::Struct) {
        return Convert<T>::slot->described != nullptr ? Convert<T>::Box(value) : Value();
    } else {
        const bool isKnown = IsDescribed(convert::ElementIn<Convert<T>>()) && IsDescribed(convert::KeyIn<Convert<T>>());
        return isKnown ? Convert<T>::Box(value) : Value();
    }
}

// The result that a patch supplied, as the operation returns it.
template <class R>
R Unbox([[maybe_unused]] const Value& value) {
    using T = std::remove_cvref_t<R>;
    if constexpr (std::is_void_v<R>) {
        return;
    } else if constexpr (std::is_lvalue_reference_v<R>) {
        static_assert(std::is_convertible_v<T*, const Object*>, "only objects can be supplied by reference");
        T* object = Convert<T*>::Unbox(value);
        if (object == nullptr) convert::ThrowNullArgument(*Convert<T*>::slot);
        return *object;
    } else if constexpr (isConvertible<T>) {
        return value.IsUndefined() ? R() : Convert<T>::Unbox(value);
    } else {
        return R();
    }
}

// An argument or result with its type erased.
struct Operand {
    const void* place;
    Value (*box)(const void* place);
};

}  // namespace patch

// The state of one hot-patch line; see hot_patch.h.
class PatchPoint {
public:
    enum class Spelling : std::uint8_t {
        Lower,  // "beforeUnload"
        Upper,  // "BeforeUnload"
    };

    static inline std::atomic<bool> isAnyPatched = false;

    constexpr PatchPoint(const char* bdid, const char* operation, Spelling spelling)
        : _bdid(bdid), _operation(operation), _spelling(spelling) {}

    // The point of an operation that a base implements, named after the class of `self`.
    static const PatchPoint& OfKind(const Object& self, const char* operation, Spelling spelling);

    // Sets Lua's replacement for an operation; null removes it.
    static void FillSlot(std::string_view bdid, std::string_view operation, const Shared<Callable>& function);
    static void OnPatchesChanged();  // call after each change: the points cache whether they are patched

    [[gnu::cold]] bool IsPatched() const noexcept;

    // `body` calls the operation again, and that call skips this point. Never inlined, so that operations need no
    // larger stack frame for it.
    template <class R, class... A>
    [[gnu::noinline, gnu::cold]] R Run(R (*body)(Object*, A...), const Object* self,
                                       std::type_identity_t<A>... arguments) const {
        const Call call(*this, self, {{&arguments, patch::Box<std::remove_cvref_t<A>>}...});
        if (call.IsSkipped()) return patch::Unbox<R>(call.Supplied());
        if constexpr (std::is_void_v<R>) {
            body(const_cast<Object*>(self), static_cast<A&&>(arguments)...);
            call.Finish();
        } else {
            R result = body(const_cast<Object*>(self), static_cast<A&&>(arguments)...);
            call.Finish({&result, patch::Box<std::remove_cvref_t<R>>});
            return result;
        }
    }

private:
    // One patched call. The constructor runs the Lua slot or the point before the body, `Finish` the point after it.
    class Call {
    public:
        Call(const PatchPoint& point, const Object* self, std::initializer_list<patch::Operand> arguments);
        ~Call();

        bool IsSkipped() const { return _isSkipped; }
        const Value& Supplied() const { return _supplied; }
        void Finish() const;
        void Finish(patch::Operand result) const;

    private:
        bool Fire(std::string_view prefix, const Value& argument) const;
        Value Argument() const;

        const PatchPoint& _point;
        Ref<const Object> _self;  // weak: the operation may destroy its object
        std::vector<Value> _arguments;
        Value _supplied;
        bool _isSkipped = false;
    };

    const char* _bdid;
    const char* _operation;
    Spelling _spelling;
    // The change count at the last look-up, and in the lowest bit whether this point was patched then.
    mutable std::atomic<std::uint32_t> _known = 0;
};

}  // namespace rail
