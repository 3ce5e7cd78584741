/*
 * Defines for each supported C++ type how it is boxed into a `Value`, unboxed again and matched
 * against a given value. The compiler picks a specialization of `Convert`, and `typeOf` gathers
 * its functions in a constant that code can use without knowing the type. Containers convert their
 * items through `Convert` again, so nested types work without extra code. Values without a form of
 * their own travel in wrappers: `Boxed` for value types and `BoundFunction` for C++ callbacks.
 */
#pragma once

#include <functional>
#include <span>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "base/registry/type.h"
#include "base/value/callable.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "base/value/value.h"

namespace rail {

// Converts a C++ type to a `Value` and back. Specialize it next to any container or handle type that a room defines.
template <class T>
struct Convert;

namespace convert {

// Like the two functions below, tests whether the specialization declares the member and gives
// null if not. `Type::Name` depends on these nulls to tell maps, lists and classes apart.
template <class C>
constexpr const ClassSlot* SlotIn() {
    if constexpr (requires { C::slot; }) return C::slot;
    return nullptr;
}
template <class C>
constexpr const Type* ElementIn() {
    if constexpr (requires { C::element; }) return C::element;
    return nullptr;
}
template <class C>
constexpr const Type* KeyIn() {
    if constexpr (requires { C::key; }) return C::key;
    return nullptr;
}

// Scripts store such values inline, in memory that is only pointer-aligned.
template <class T>
constexpr std::uint32_t PlainSizeOf() {
    // A struct of three floats gives 12. One with a `std::string` member gives 0, as does one
    // declared `alignas(16)` where pointers are aligned to 8.
    constexpr bool isPlain = std::is_trivially_copyable_v<T> && alignof(T) <= alignof(void*);
    return Convert<T>::kind == ValueKind::Struct && isPlain ? sizeof(T) : 0;
}

}  // namespace convert

// The lambdas capture nothing and so become plain function pointers. `place` has to point to a
// real `T`, as nothing checks it. When `write` gets a value that doesn't convert, `Unbox` throws
// before the assignment and the old content stays.
template <class T>
inline constexpr Type typeOf{
    .kind = Convert<T>::kind,
    .read = [](const void* place) { return Convert<T>::Box(*static_cast<const T*>(place)); },
    .write = [](void* place, const Value& value) { *static_cast<T*>(place) = Convert<T>::Unbox(value); },
    .fit = Convert<T>::Matches,
    .slot = convert::SlotIn<Convert<T>>(),
    .element = convert::ElementIn<Convert<T>>(),
    .key = convert::KeyIn<Convert<T>>(),
    .plainSize = convert::PlainSizeOf<T>(),
};

namespace convert {

Fit NumberFit(ValueKind wanted, const Value& value);
Fit ObjectFit(const ClassSlot& slot, const Value& value);
Fit StructFit(const ClassSlot& slot, const Value& value);
Fit CollectionFit(const Value& value);
Fit CallableFit(const Value& value);
// Returns null for a null value. Throws InvalidCastException for an object of another class.
Object* ObjectOf(const ClassSlot& slot, const Value& value);
void* StructOf(const ClassSlot& slot, const Value& value);
// Assigns the fields that `members` names and leaves the others unchanged.
void FillStruct(const ClassSlot& slot, void* made, const Collection& members);
std::int64_t EnumerationNumber(const ClassSlot& slot, const Value& value);  // accepts a number or a member name
std::string EnumerationText(const ClassSlot& slot, std::int64_t value);     // the member name, or else the number
Collection& CollectionOf(const Value& value);
// For a collection that isn't counted, returns a view of it that throws once the collection is destroyed.
Shared<Collection> SharedCollectionOf(const Value& value);
const Collection& ListOf(const Value& value);  // a map is accepted only if it is empty
String TextOf(const Value& value);
Fit TextFit(const Value& value);
Shared<Callable> CallableOf(const Value& value);
// Whether a script's answer to a yes-or-no question is yes: by Lua's rule, all but nil and false are.
inline bool IsYes(const Value& answer) { return !answer.IsNull() && !answer.IsUndefined() && answer != Value(false); }
[[noreturn]] void ThrowNullArgument(const ClassSlot& slot);
[[noreturn]] void ThrowNullClass();

}  // namespace convert

template <class T>
class Boxed final : public Box {
public:
    explicit Boxed(T given) : value(std::move(given)) {}
    // Looked up on demand, so a value can be boxed before its type is registered. Asking for its
    // class then throws.
    const Class& GetClass() const override { return ClassIn(slotOf<T>); }
    // Gives access to the boxed value itself, so writes through this pointer are seen by whoever
    // shares the box.
    void* Content() override { return &value; }
    std::string ToText() const override {
        // Uses `AppendText` where an overload for `T` exists and the text of the base class
        // otherwise. The test happens at compile time, so a type without an overload still
        // compiles.
        if constexpr (requires(std::string& out) { AppendText(out, value, std::string_view()); }) {
            std::string text;
            AppendText(text, value, std::string_view());
            return text;
        }
        return Box::ToText();
    }
    bool Equals(const Object& other) const override {
        if constexpr (std::equality_comparable<T>) {
            // Boxes of different types are unequal, even if their contents could be compared. A
            // type without `==` falls back to the comparison of the base class.
            const auto* box = dynamic_cast<const Boxed*>(&other);
            return box != nullptr && box->value == value;
        }
        return Box::Equals(other);
    }

    T value;
};

template <class T>
    requires std::is_arithmetic_v<T>
struct Convert<T> {
    static constexpr ValueKind kind = Value::KindOfNumber<T>();
    static Value Box(T number) { return number; }
    static T Unbox(const Value& value) { return ToNumber<T>(value); }
    static Fit Matches(const Value& value) { return convert::NumberFit(kind, value); }
};

template <class T>
    requires std::is_enum_v<T>
struct Convert<T> {
    // Enum values travel as `Int32`, whatever the underlying type. Their names matter only when a
    // text comes in.
    static constexpr ValueKind kind = ValueKind::Int32;
    static constexpr const ClassSlot* slot = &slotOf<T>;
    static Value Box(T member) { return static_cast<std::int32_t>(member); }
    static T Unbox(const Value& value) { return static_cast<T>(convert::EnumerationNumber(*slot, value)); }
    static Fit Matches(const Value& value) {
        // A text is rated without looking the name up, so an unknown name passes here and throws
        // in `Unbox`.
        return value.Kind() == ValueKind::Text ? Fit::Converted : convert::NumberFit(kind, value);
    }
};

template <>
struct Convert<String> {
    static constexpr ValueKind kind = ValueKind::Text;
    static Value Box(const String& text) { return text; }
    static String Unbox(const Value& value) { return convert::TextOf(value); }
    static Fit Matches(const Value& value) { return convert::TextFit(value); }
};

template <>
struct Convert<std::string> {
    static constexpr ValueKind kind = ValueKind::Text;
    static Value Box(const std::string& text) { return text; }
    // Goes through `TextOf` like `String`, so both text types accept and reject the same values.
    static std::string Unbox(const Value& value) { return convert::TextOf(value).Str(); }
    static Fit Matches(const Value& value) { return convert::TextFit(value); }
};

template <>
struct Convert<Value> {
    // Stands for "no particular kind", which `Type::Name` prints as "any value".
    static constexpr ValueKind kind = ValueKind::Null;
    static Value Box(const Value& value) { return value; }
    static Value Unbox(const Value& value) { return value; }
    // Accepts everything but never claims a better fit, so a parameter of a specific type can
    // still rate higher for the same value.
    static Fit Matches(const Value&) { return Fit::Converted; }
};

template <>
struct Convert<const Class*> {
    static constexpr ValueKind kind = ValueKind::Class;
    static Value Box(const Class* described) { return described; }
    static const Class* Unbox(const Value& value);
    static Fit Matches(const Value& value) {
        return value.Kind() == ValueKind::Class ? Fit::Exact : value.IsNull() ? Fit::Converted : Fit::None;
    }
};

// Shared by raw pointers, `Ref` and `Shared` of registered classes.
template <class T>
struct ConvertObject {
    static constexpr ValueKind kind = ValueKind::Object;
    // Drops const, so that `T*` and `const T*` refer to one slot and thus to one registered class.
    static constexpr const ClassSlot* slot = &slotOf<std::remove_const_t<T>>;
    // The cast is unchecked and relies on `ObjectOf`, which has thrown for an object of another
    // class. Null stays null.
    static T* Find(const Value& value) { return static_cast<T*>(convert::ObjectOf(*slot, value)); }
    static Fit Matches(const Value& value) { return convert::ObjectFit(*slot, value); }
};

template <class T>
    requires std::is_convertible_v<T*, const Object*>
struct Convert<T*> : ConvertObject<T> {
    static Value Box(T* object) { return object; }
    static T* Unbox(const Value& value) { return ConvertObject<T>::Find(value); }
};

template <class T>
struct Convert<Ref<T>> : ConvertObject<T> {
    static Value Box(const Ref<T>& link) { return link; }
    static Ref<T> Unbox(const Value& value) { return ConvertObject<T>::Find(value); }
};

template <class T>
struct Convert<Shared<T>> : ConvertObject<T> {
    static Value Box(const Shared<T>& owner) { return owner; }
    static Shared<T> Unbox(const Value& value) { return Shared<T>(ConvertObject<T>::Find(value)); }
};

// Use these for a callback that must be comparable (two references to one script function are equal), or for a
// collection that is used in place rather than copied.
template <>
struct Convert<Shared<Callable>> {
    static constexpr ValueKind kind = ValueKind::Callable;
    static Value Box(const Shared<Callable>& callee) { return callee; }
    static Shared<Callable> Unbox(const Value& value) {
        // Null gives an empty `Shared`, so the user of the callback has to test it before calling.
        return value.IsNull() ? Shared<Callable>() : convert::CallableOf(value);
    }
    static Fit Matches(const Value& value) { return convert::CallableFit(value); }
};

template <>
struct Convert<Shared<Collection>> {
    static constexpr ValueKind kind = ValueKind::Object;
    static Value Box(const Shared<Collection>& items) { return items; }
    static Shared<Collection> Unbox(const Value& value) {
        // Unlike the vector and map conversions, this doesn't copy: changes made through the
        // result reach the original collection.
        return value.IsNull() ? Shared<Collection>() : convert::SharedCollectionOf(value);
    }
    static Fit Matches(const Value& value) { return convert::CollectionFit(value); }
};

// Matches `std::map` and `std::unordered_map`. A set has a `key_type` but no `mapped_type` and so
// isn't taken for a map.
template <class T>
concept MapType = requires {
    typename T::key_type;
    typename T::mapped_type;
};

template <MapType T>
struct Convert<T> {
    using Key = typename T::key_type;
    using Item = typename T::mapped_type;
    static constexpr ValueKind kind = ValueKind::Object;
    // These point to the constants of the key and item types, so the full description of a nested
    // type can be followed from the outermost one.
    static constexpr const Type* key = &typeOf<Key>;
    static constexpr const Type* element = &typeOf<Item>;
    // Makes a snapshot in the map's iteration order. Later changes to either side don't reach the
    // other.
    static Value Box(const T& map) {
        auto boxed = MakeShared<ValueMap>();
        for (const auto& [name, item] : map)
            boxed->items.emplace_back(Convert<Key>::Box(name), Convert<Item>::Box(item));
        return boxed;
    }
    static T Unbox(const Value& value) {
        T map;
        if (value.IsNull()) return map;
        // If two keys unbox to the same `Key`, the item visited last remains.
        convert::CollectionOf(value).Each(
            [&](const Value& name, const Value& item) { map[Convert<Key>::Unbox(name)] = Convert<Item>::Unbox(item); });
        return map;
    }
    static Fit Matches(const Value& value) { return convert::CollectionFit(value); }
};

// Any other class is a value type: it is boxed, and unboxing copies it. A collection with named members, such as a Lua
// table, also converts to one.
template <class T>
    requires(std::is_class_v<T> && !std::is_convertible_v<T*, const Object*> && !MapType<T>)
struct Convert<T> {
    // Maps are excluded above because both specializations would otherwise match them with neither
    // preferred. `std::vector`, `std::function` and the text types need no exclusion, since their
    // own specializations are more specific.
    static constexpr ValueKind kind = ValueKind::Struct;
    static constexpr const ClassSlot* slot = &slotOf<T>;
    static Value Box(const T& value) { return MakeShared<Boxed<T>>(value); }
    static T Unbox(const Value& value) {
        // Filling from members needs a value to start from. Fields that the collection doesn't
        // name keep what `T{}` gives them. Without a default constructor, only a boxed value
        // converts.
        if constexpr (std::is_default_constructible_v<T>) {
            if (const Collection* members = value.GetCollection()) {
                T made{};
                convert::FillStruct(*slot, &made, *members);
                return made;
            }
        }
        // Returns a copy, so changing the result leaves the boxed value as it was.
        return *static_cast<T*>(convert::StructOf(*slot, value));
    }
    static Fit Matches(const Value& value) { return convert::StructFit(*slot, value); }
};

template <class T>
struct Convert<std::vector<T>> {
    static constexpr ValueKind kind = ValueKind::Object;
    static constexpr const Type* element = &typeOf<T>;
    static Value Box(const std::vector<T>& list) {
        auto boxed = MakeShared<ValueList>();
        boxed->items.reserve(list.size());
        for (const auto& item : list) boxed->items.push_back(Convert<T>::Box(item));
        return boxed;
    }
    static std::vector<T> Unbox(const Value& value) {
        std::vector<T> list;
        if (value.IsNull()) return list;
        // Null has been handled above as an empty list. A map with entries throws here, although
        // `Matches` rates it like a list.
        const Collection& items = convert::ListOf(value);
        list.reserve(items.Count());
        items.EachItem([&](const Value& item) { list.push_back(Convert<T>::Unbox(item)); });
        return list;
    }
    static Fit Matches(const Value& value) { return convert::CollectionFit(value); }
};

// Wraps a C++ function as a `Callable`.
template <class R, class... A>
class BoundFunction final : public Callable {
public:
    explicit BoundFunction(std::function<R(A...)> function) : _function(std::move(function)) {}
    Value Call(std::span<const Value> arguments) override {
        // The index sequence pairs each parameter type with its position, so that argument 0 is
        // unboxed as the first type of `A`, and so on.
        return [&]<std::size_t... I>(std::index_sequence<I...>) -> Value {
            // Missing arguments are passed as null and surplus ones are ignored. With three
            // parameters and one argument, the second and third unbox a null `Value`, which may
            // throw for types that refuse null.
            const auto at = [&](std::size_t i) { return i < arguments.size() ? arguments[i] : Value(); };
            if constexpr (std::is_void_v<R>) {
                // References and const are stripped before the conversion is chosen. A `const
                // String&` parameter binds to a temporary that lives until the call returns.
                _function(Convert<std::remove_cvref_t<A>>::Unbox(at(I))...);
                return {};
            } else {
                return Convert<std::remove_cvref_t<R>>::Box(
                    _function(Convert<std::remove_cvref_t<A>>::Unbox(at(I))...));
            }
        }(std::index_sequence_for<A...>());
    }

private:
    std::function<R(A...)> _function;
};

// Converts a script function to a callback, which keeps the function alive.
template <class R, class... A>
struct Convert<std::function<R(A...)>> {
    static constexpr ValueKind kind = ValueKind::Callable;
    static Value Box(const std::function<R(A...)>& function) {
        // An empty function becomes null, which `Unbox` turns back into an empty function. A
        // filled one gets a new wrapper on each call, so boxing the same function twice gives two
        // distinct objects.
        return function ? Value(MakeShared<BoundFunction<R, A...>>(function)) : Value();
    }
    static std::function<R(A...)> Unbox(const Value& value) {
        if (value.IsNull()) return {};
        return [callee = convert::CallableOf(value)](A... arguments) -> R {
            // The extra null keeps the array from having zero length when there are no parameters.
            // It isn't passed on: with two arguments the array has three elements and the span
            // covers two.
            const Value boxed[] = {Convert<std::remove_cvref_t<A>>::Box(arguments)..., Value()};
            const Value result = callee->Call({boxed, sizeof...(A)});
            // A bool follows the script's idea of truth instead of a numeric conversion: a
            // returned text or object counts as true, and null as false.
            if constexpr (std::is_same_v<R, bool>) {
                return convert::IsYes(result);
            } else if constexpr (!std::is_void_v<R>) {
                // A result that doesn't convert throws into the C++ code that invoked the
                // callback. With a void `R`, the script's result is ignored.
                return Convert<R>::Unbox(result);
            }
        };
    }
    static Fit Matches(const Value& value) { return convert::CallableFit(value); }
};

}  // namespace rail
