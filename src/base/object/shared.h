#pragma once

#include <cstddef>
#include <functional>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/object/object.h"

namespace rail {

// A reference-counted owner, for objects that have no single one: script values, action data that
// snapshots share, records kept by callbacks. The last owner deletes the object.
template <class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    // Joins the owners of a counted object. Throws for any other: a value or `unique_ptr` would free it again.
    explicit Shared(T* object) : _object(object) {
        if (object != nullptr && !Root(object)->IsCounted()) [[unlikely]]
            life::ThrowNotCounted(*Root(object));
        Keep();
    }
    Shared(const Shared& other) : _object(other._object) { Keep(); }
    Shared(Shared&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    template <class Derived>
        requires(std::is_convertible_v<Derived*, T*> && !std::is_same_v<Derived, T>)
    Shared(Shared<Derived> other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    Shared& operator=(Shared other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }
    ~Shared() {
        if (_object != nullptr) Root(_object)->DropOwner();
    }

    // Becomes the first owner of a heap object that nothing else owns.
    static Shared Adopt(T* object) {
        Shared owner;
        owner._object = object;
        if (object != nullptr) Root(object)->AddFirstOwner();
        return owner;
    }
    // Like `weak_ptr::lock`, for tables of raw pointers: returns null if the count has already dropped to zero. The
    // caller must keep the object's memory valid during the call.
    static Shared Join(T* object) {
        Shared owner;
        if (Root(object)->TryAddOwner()) owner._object = object;
        return owner;
    }

    T* Get() const { return _object; }
    T& operator*() const {
        if (_object == nullptr) [[unlikely]]
            life::ThrowNullReference(typeid(T).name());
        return *_object;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return _object != nullptr; }

    template <class U>
    friend bool operator==(const Shared& a, const Shared<U>& b) {
        return a.Get() == b.Get();
    }
    friend bool operator==(const Shared& a, const T* b) { return a._object == b; }
    friend bool operator==(const Shared& a, std::nullptr_t) { return a._object == nullptr; }

private:
    template <class U>
    friend class Shared;

    static const Object* Root(const T* object) { return object; }
    void Keep() const {
        if (_object != nullptr) Root(_object)->AddOwner();
    }

    T* _object = nullptr;
};

template <class T, class... Arguments>
Shared<T> MakeShared(Arguments&&... arguments) {
    return Shared<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}

}  // namespace rail

template <class T>
struct std::hash<rail::Shared<T>> {
    std::size_t operator()(const rail::Shared<T>& owner) const noexcept {
        return std::hash<const void*>()(owner.Get());
    }
};
