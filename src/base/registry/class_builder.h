/*
 * Turns typed C++ member pointers and functions into the untyped `Field` and `Method` records of a
 * `Class`. Constructing a builder registers the class at once, and the chained calls then append
 * to that same class. The template layer works out types, signatures, erased pointers and offsets,
 * and the non-template base stores them. The registry's own function templates stand at the end,
 * because `Add` returns a builder by value and needs its complete definition.
 */
#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/registry/class_registry.h"
#include "base/registry/signature.h"

namespace rail {

// The non-template part of `ClassBuilder`.
class ClassBuilderBase {
protected:
    // Decides the default base: an object without a given base gets the root class `Object`, a
    // struct gets none.
    enum class Kind : bool { Object, Struct };
    enum class Scope : bool { Instance, Static };

    explicit ClassBuilderBase(Class& described) : _class(described) {}

    // Static because its result initializes `_class`, so it has to run before the builder's base
    // part exists.
    static Class& AddClass(ClassRegistry& classes, std::string_view fullName, const std::type_info& type,
                           ClassSlot& slot, const ClassSlot* base, Kind kind);
    void AddField(std::string_view name, const Type& type, std::ptrdiff_t offset, bool isReadOnly, Scope scope);
    // A null `setter` makes the property read-only.
    void AddProperty(std::string_view name, const Type& type, const Signature* getter, const MethodBody& get,
                     const Signature* setter, const MethodBody& set, Scope scope);
    void AddMethod(std::string_view name, const Signature& signature, const MethodBody& body,
                   std::initializer_list<Value> defaults, Scope scope);
    void AddConstructor(const Signature& signature, const MethodBody& body, std::initializer_list<Value> defaults);
    void SetCreate(std::unique_ptr<Object> (*create)()) { _class._create = create; }
    void SetValueType(const Type& type) { _class._valueType = &type; }
    // Applies to the field that was added last, so it has to follow directly after the call that
    // added it.
    void StoreLast() { _class._ownedFields.back().isStored = true; }

    // Stays valid while more classes are registered, because the registry keeps its classes in a
    // deque.
    Class& _class;
};

// Registers the members of a class, in the order that scripts and files see them:
//
//     classes.Add<Transform, Component>("Engine.Transform")
//         .Property("parent", &Transform::Parent, &Transform::SetParent)
//         .Field("label", &Transform::label)
//         .Method("Find", &Transform::Find)
//         .Method("SetParent", &Transform::SetParentKeeping, {true})
//         .Static("Count", &Transform::Count);
//
// Repeat a name to add overloads. Values in braces are defaults for the trailing parameters. Members with the same
// signature share their calling code, so long lists are cheap.
template <class T>
class ClassBuilder : ClassBuilderBase {
    // `self` is passed as `Object*` for objects and as `T*` for value types.
    static constexpr bool isObject = std::is_convertible_v<T*, const Object*>;
    using Self = std::conditional_t<isObject, Object, T>;

public:
    // Takes the base as a slot, which is resolved during registration. The base therefore has to
    // be registered before this class.
    ClassBuilder(ClassRegistry& classes, std::string_view fullName, const ClassSlot* base)
        : ClassBuilderBase(
              AddClass(classes, fullName, typeid(T), slotOf<T>, base, isObject ? Kind::Object : Kind::Struct)) {
        // Abstract classes and those without a public default constructor get no create function,
        // but can still be registered and given constructors below.
        if constexpr (isObject && std::is_default_constructible_v<T>) {
            SetCreate([]() -> std::unique_ptr<Object> { return std::make_unique<T>(); });
        }
        // Reading a value type boxes a copy and writing assigns one, so `typeOf<T>` would not
        // compile for a type that lacks either operation.
        if constexpr (!isObject && std::is_copy_constructible_v<T> && std::is_copy_assignable_v<T>) {
            SetValueType(typeOf<T>);
        }
    }

    // The parameter types are listed by hand, since a C++ constructor has no address to deduce
    // them from: `.Constructor<float, float>()` describes a constructor that takes two floats.
    template <class... A>
    ClassBuilder& Constructor(std::initializer_list<Value> defaults = {}) {
        // The unary plus turns the lambda into a plain function pointer. The closure object itself
        // would fail the `is_function_v` constraint of the overload that this calls.
        return Constructor(
            +[](A... arguments) {
                if constexpr (isObject) {
                    return MakeShared<T>(std::forward<A>(arguments)...);
                } else {
                    // Braces also initialize aggregates, so a plain struct needs no constructor of
                    // its own. They refuse narrowing conversions at compile time.
                    return T{std::forward<A>(arguments)...};
                }
            },
            defaults);
    }
    // Registers a factory function as the constructor, for classes whose instances are owned elsewhere. Not deduced as
    // R (*)(A...): clang would take the defaults above, {nullptr} or {0}, for a null function.
    template <class F>
        requires std::is_function_v<std::remove_pointer_t<F>>
    ClassBuilder& Constructor(F make, std::initializer_list<Value> defaults = {}) {
        AddConstructor(signature::of<F>, signature::Pack(make), defaults);
        return *this;
    }

    // `C` is deduced apart from `T` because the address of an inherited member has the type of the
    // base that declares it. The constraint keeps out member functions, which `F C::*` would
    // otherwise match too.
    template <class C, class F>
        requires std::is_object_v<F>
    ClassBuilder& Field(std::string_view name, F C::*member) {
        // The const is stripped to find the type and kept as the read-only flag: a `const float`
        // member is described as a read-only `float`.
        AddField(name, typeOf<std::remove_const_t<F>>, OffsetOf(static_cast<F T::*>(member)), std::is_const_v<F>,
                 Scope::Instance);
        return *this;
    }
    template <class C, class F>
        requires std::is_object_v<F>
    ClassBuilder& ReadOnlyField(std::string_view name, F C::*member) {
        constexpr bool isReadOnly = true;
        AddField(name, typeOf<std::remove_const_t<F>>, OffsetOf(static_cast<F T::*>(member)), isReadOnly,
                 Scope::Instance);
        return *this;
    }
    template <class F>
    ClassBuilder& StaticField(std::string_view name, F* place) {
        // The offset of a static field is its whole address, so `place` has to stay valid for as
        // long as the class description is used.
        AddField(name, typeOf<std::remove_const_t<F>>, reinterpret_cast<std::ptrdiff_t>(place), std::is_const_v<F>,
                 Scope::Static);
        return *this;
    }

    template <class C, class R>
    ClassBuilder& Property(std::string_view name, R (C::*get)() const) {
        // The getter's result gives the property its type. `Erased` makes getters with equal
        // signatures share one `Signature`, whichever class declares them.
        AddProperty(name, *signature::ResultType<R>(), &signature::of<decltype(Erased(get))>,
                    signature::Pack(Erased(get)), nullptr, {}, Scope::Instance);
        return *this;
    }
    // Getter and setter may come from different bases, hence `C` and `D`. The setter's result type
    // is free, so one that returns something is accepted as well.
    template <class C, class R, class D, class S, class A>
    ClassBuilder& Property(std::string_view name, R (C::*get)() const, S (D::*set)(A)) {
        AddProperty(name, *signature::ResultType<R>(), &signature::of<decltype(Erased(get))>,
                    signature::Pack(Erased(get)), &signature::of<decltype(Erased(set))>, signature::Pack(Erased(set)),
                    Scope::Instance);
        return *this;
    }
    // A property that is copied and serialized like a data member.
    template <class C, class R, class D, class S, class A>
    ClassBuilder& StoredProperty(std::string_view name, R (C::*get)() const, S (D::*set)(A)) {
        // `Property` has to come first: it adds the field, not stored, and `StoreLast` then flips
        // the flag on that newest field.
        Property(name, get, set);
        StoreLast();
        return *this;
    }
    // The getter is a free function that takes the object.
    template <class R>
    ClassBuilder& Property(std::string_view name, R (*get)(const T&)) {
        // `ofExtension` describes a function whose object is an ordinary first parameter, here a
        // const one. The pointer needs no erasing, as it isn't a member pointer.
        AddProperty(name, *signature::ResultType<R>(), &signature::ofExtension<const T, R>, signature::Pack(get),
                    nullptr, {}, Scope::Instance);
        return *this;
    }
    template <class R, class A>
    ClassBuilder& Property(std::string_view name, R (*get)(const T&), void (*set)(T&, A)) {
        AddProperty(name, *signature::ResultType<R>(), &signature::ofExtension<const T, R>, signature::Pack(get),
                    &signature::ofExtension<T, void, A>, signature::Pack(set), Scope::Instance);
        return *this;
    }
    template <class R, class A>
    ClassBuilder& StoredProperty(std::string_view name, R (*get)(const T&), void (*set)(T&, A)) {
        Property(name, get, set);
        StoreLast();
        return *this;
    }
    template <class R>
    ClassBuilder& StaticProperty(std::string_view name, R (*get)()) {
        // No object is involved, so the plain function signature is used and the scope tells users
        // of the field to pass none.
        AddProperty(name, *signature::ResultType<R>(), &signature::of<R (*)()>, signature::Pack(get), nullptr, {},
                    Scope::Static);
        return *this;
    }
    template <class R, class S, class A>
    ClassBuilder& StaticProperty(std::string_view name, R (*get)(), S (*set)(A)) {
        AddProperty(name, *signature::ResultType<R>(), &signature::of<R (*)()>, signature::Pack(get),
                    &signature::of<S (*)(A)>, signature::Pack(set), Scope::Static);
        return *this;
    }

    template <class C, class R, class... A>
    ClassBuilder& Method(std::string_view name, R (C::*method)(A...), std::initializer_list<Value> defaults = {}) {
        AddMethod(name, signature::of<decltype(Erased(method))>, signature::Pack(Erased(method)), defaults,
                  Scope::Instance);
        return *this;
    }
    template <class C, class R, class... A>
    ClassBuilder& Method(std::string_view name, R (C::*method)(A...) const,
                         std::initializer_list<Value> defaults = {}) {
        AddMethod(name, signature::of<decltype(Erased(method))>, signature::Pack(Erased(method)), defaults,
                  Scope::Instance);
        return *this;
    }
    // A free function whose first parameter is the object.
    template <class R, class... A>
    ClassBuilder& Method(std::string_view name, R (*function)(T&, A...), std::initializer_list<Value> defaults = {}) {
        // `A...` leaves out the object, so `defaults` lines up with the end of the remaining
        // parameters.
        AddMethod(name, signature::ofExtension<T, R, A...>, signature::Pack(function), defaults, Scope::Instance);
        return *this;
    }
    template <class R, class... A>
    ClassBuilder& Static(std::string_view name, R (*function)(A...), std::initializer_list<Value> defaults = {}) {
        AddMethod(name, signature::of<R (*)(A...)>, signature::Pack(function), defaults, Scope::Static);
        return *this;
    }

private:
    // The class that the call goes through: `Object`, unless the member belongs to a secondary, non-Object base.
    template <class C>
    using Caller = std::conditional_t<isObject && !std::is_convertible_v<C*, const Object*>, T, Self>;
    // Converts in two steps, because a member pointer first has to go down to `T` before it can go
    // up to `Object`. With `T` = Transform and a method declared in Component, the pointer goes
    // from Component to Transform to Object. A method of a class that isn't a base of `T` fails to
    // compile at the first step. Calling the result is valid only on an object that really is a
    // `T`.
    template <class C, class R, class... A>
    static constexpr auto Erased(R (C::*method)(A...)) {
        return static_cast<R (Caller<C>::*)(A...)>(static_cast<R (T::*)(A...)>(method));
    }
    template <class C, class R, class... A>
    static constexpr auto Erased(R (C::*method)(A...) const) {
        return static_cast<R (Caller<C>::*)(A...) const>(static_cast<R (T::*)(A...) const>(method));
    }

    // Measures from where `self` points, not from the start of `T`. If the `Object` part lay at
    // byte 8 of `T` and the member at byte 24, the result would be 16, which added to an `Object*`
    // reaches the member again.
    template <class F>
    static std::ptrdiff_t OffsetOf(F T::*member) {
        const auto erased = static_cast<F Self::*>(member);
        std::ptrdiff_t offset;  // a data member pointer is an offset on all supported compilers
        static_assert(sizeof(erased) == sizeof(offset));
        std::memcpy(&offset, &erased, sizeof(offset));
        return offset;
    }
};

// `Base` is void unless given, and the class then gets its default base. Otherwise the slot's
// address is passed on and the assertion rejects a class that `T` doesn't derive from.
template <class T, class Base>
ClassBuilder<T> ClassRegistry::Add(std::string_view fullName) {
    if constexpr (std::is_void_v<Base>) {
        return ClassBuilder<T>(*this, fullName, nullptr);
    } else {
        static_assert(std::is_base_of_v<Base, T>);
        return ClassBuilder<T>(*this, fullName, &slotOf<Base>);
    }
}

// Widens the values to 64 bits, so that enums of different underlying types share one description,
// and passes it to the overload that stores it and fills the slot of `E`.
template <class E>
void ClassRegistry::AddEnumeration(std::string_view fullName,
                                   std::initializer_list<std::pair<std::string_view, E>> members) {
    Enumeration enumeration{.name = std::string(fullName), .members = {}};
    for (const auto& [name, value] : members) {
        enumeration.members.push_back({.name = name, .value = static_cast<std::int64_t>(value)});
    }
    AddEnumeration(slotOf<E>, std::move(enumeration));
}

}  // namespace rail
