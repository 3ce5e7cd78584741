#pragma once

#include <cstddef>
#include <functional>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/object/object.h"

namespace rail {

// A weak reference: null once the object has expired (destroyed, or `EndLife` called). It compares and hashes by
// identity even after that, so it can be used as a map key.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _life(object == nullptr ? nullptr : Root(object)->GetLife()) { life::Link(_life); }
    Ref(T& object) : Ref(&object) {}
    Ref(const Ref& other) : _life(other._life) { life::Link(_life); }
    Ref(Ref&& other) noexcept : _life(std::exchange(other._life, nullptr)) {}
    template <class Derived>
        requires(std::is_convertible_v<Derived*, T*> && !std::is_same_v<Derived, T>)
    Ref(const Ref<Derived>& other) : _life(other._life) {
        life::Link(_life);
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(_life, other._life);
        return *this;
    }
    ~Ref() { life::Unlink(_life); }

    T* Get() const {  // null once the object has expired
        if (_life == nullptr) return nullptr;
        return static_cast<T*>(_life->object.load(std::memory_order_acquire));
    }
    T& operator*() const {
        T* object = Get();
        if (object == nullptr) [[unlikely]]
            life::ThrowNullReference(typeid(T).name());
        return *object;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

    // Distinguishes a reference that was never set from an expired one.
    bool WasSet() const { return _life != nullptr; }
    const void* Identity() const { return _life; }

    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return a.Identity() == b.Identity();
    }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    template <class U>
    friend class Ref;

    static const Object* Root(const T* object) { return object; }

    Life* _life = nullptr;
};

template <class T>
Ref(T*) -> Ref<T>;
template <class T>
Ref(T&) -> Ref<T>;

}  // namespace rail

template <class T>
struct std::hash<rail::Ref<T>> {
    std::size_t operator()(const rail::Ref<T>& link) const noexcept {
        return std::hash<const void*>()(link.Identity());
    }
};
