#pragma once

#include <cstddef>
#include <functional>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/object/object.h"

namespace rail {

// A lasting link that owns nothing and reads as none once the object's life has ended. It stays
// comparable and hashable by identity after that, so it serves as a key: two links are equal when
// they were made to the same object, ended or not.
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

    T* Get() const {  // null once the object has ended
        if (_life == nullptr) return nullptr;
        return static_cast<T*>(_life->object.load(std::memory_order_acquire));
    }
    T& operator*() const {
        T* object = Get();
        if (object == nullptr) [[unlikely]]
            life::ThrowNone(typeid(T).name());
        return *object;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

    // Whether this ever linked to anything: tells "never set" from "ended".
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
