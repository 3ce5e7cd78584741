#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/object/main_thread.h"
#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"

namespace rail {

class Callable;
class Collection;

enum class ValueKind : std::uint8_t {
    Null,
    Undefined,  // the scripts' "never set"
    Bool,
    Int8,
    Int16,
    Int32,
    Int64,
    UInt8,
    UInt16,
    UInt32,
    UInt64,
    Float,
    Double,
    Text,
    Object,
    Struct,  // a boxed value type, such as a vector
    Class,
    Callable,
};

std::string_view KindName(ValueKind kind);

// Generates the serials of boxed numbers. Each thread reserves them in blocks, so boxing a number is no atomic
// operation. Don't use two copies of one generator: they would return the same serials.
class ValueSerials {
public:
    std::uint64_t Next() {
        if (_next % blockSize == 0) [[unlikely]]
            _next = TakeBlock();
        return _next++;
    }

private:
    static constexpr std::uint64_t blockSize = 1 << 16;
    static std::uint64_t TakeBlock();

    std::uint64_t _next = 0;
};

// A value whose type is known only at run time, for C++, scripts and files alike. Numbers don't allocate. It holds a
// strong reference to an object that `Shared` pointers own, and a weak one to any other: then it reads as null once the
// object has ended.
//
// Scripts can compare values by identity: two separately boxed 1s differ, copies of one are the same. So each boxed
// number gets a new serial, which its copies keep.
//
// The main thread counts references without atomic operations. Any thread may copy, move or destroy a value, but a
// reference that the main thread counted and another thread drops is released only by the next `ReleaseDeferred`.
class Value {
public:
    using Serials = ValueSerials;

    Value() = default;
    Value(std::nullptr_t) {}
    template <class T>
        requires std::is_arithmetic_v<T>
    Value(T number) : _tag(TagOf(KindOfNumber<T>()) | _serials.Next() << serialPlace) {
        if constexpr (std::is_floating_point_v<T>) {
            _real = number;
        } else {
            _integer = static_cast<std::int64_t>(number);
        }
    }
    Value(const String& text);
    Value(std::string_view text) : Value(String(text)) {}
    Value(const std::string& text) : Value(String(text)) {}
    Value(const char* text) : Value(String(text)) {}
    Value(const Class& described) : Value(&described) {}
    Value(const Class* described)
        : _class(described), _tag(TagOf(described == nullptr ? ValueKind::Null : ValueKind::Class)) {}
    template <class T>
        requires std::is_convertible_v<T*, const Object*>
    Value(T* object) : Value(static_cast<const Object*>(object), ObjectTag()) {}
    template <class T>
        requires std::is_convertible_v<T*, const Object*>
    Value(const Ref<T>& link) : Value(link.Get()) {}
    template <class T>
        requires std::is_convertible_v<T*, const Object*>
    Value(const Shared<T>& owner) : Value(owner.Get()) {}

    static Value Undefined();

    Value(const Value& other) : _integer(other._integer), _tag(other._tag) {
        if (IsKept()) Keep();
    }
    Value(Value&& other) noexcept : _integer(other._integer), _tag(std::exchange(other._tag, 0)) {}
    Value& operator=(const Value& other) {
        if (other.IsKept()) {
            if (!other.IsLocal()) return AssignShared(other);
            ++other.LocalOwners();
        }
        Replace(other._integer, other._tag);
        return *this;
    }
    Value& operator=(Value&& other) noexcept {
        Value taken(std::move(other));  // releases the old content on return
        std::swap(_integer, taken._integer);
        std::swap(_tag, taken._tag);
        return *this;
    }
    ~Value() {
        if (IsKept()) Drop();
    }

    // Same as `*this = number`, for inner loops that keep their `Serials` in a register.
    template <class T>
        requires std::is_arithmetic_v<T>
    void SetNumber(T number, Serials& serials) {
        const std::uint64_t tag = TagOf(KindOfNumber<T>()) | serials.Next() << serialPlace;
        if constexpr (std::is_floating_point_v<T>) {
            Replace(std::bit_cast<std::int64_t>(static_cast<double>(number)), tag);
        } else {
            Replace(static_cast<std::int64_t>(number), tag);
        }
    }

    // Releases the references that other threads dropped. The main thread calls it once a frame.
    static void ReleaseDeferred();

    template <class T>
    bool Holds() const {  // whether it is a number or bool of exactly this type
        return OwnKind() == KindOfNumber<T>();
    }
    ValueKind Kind() const { return IsLink() && Linked() == nullptr ? ValueKind::Null : OwnKind(); }
    bool IsNull() const { return Kind() == ValueKind::Null; }
    bool IsUndefined() const { return OwnKind() == ValueKind::Undefined; }
    bool IsInteger() const { return OwnKind() >= ValueKind::Int8 && OwnKind() <= ValueKind::UInt64; }
    bool IsNumber() const { return OwnKind() >= ValueKind::Int8 && OwnKind() <= ValueKind::Double; }

    // Raw accessors: check the kind first. For conversions see conversion.h.
    bool Bool() const { return _integer != 0; }
    std::int64_t Integer() const { return _integer; }  // for UInt64, the same bits
    double Real() const { return _real; }
    String Text() const;
    std::string_view TextView() const {
        return OwnKind() == ValueKind::Text ? std::string_view(_text->text, _text->size) : std::string_view();
    }
    Object* GetObject() const {  // for objects, boxes and callables; else null
        if (IsLink()) return Linked();
        return HasObject() ? const_cast<Object*>(_object) : nullptr;
    }
    const Class* GetClass() const { return OwnKind() == ValueKind::Class ? _class : nullptr; }
    Callable* GetCallable() const;  // these two also return null for other kinds
    Collection* GetCollection() const;
    // True if the value holds a strong reference.
    bool KeepsObject() const { return HasObject() && !IsLink(); }

    // Compares identity: the same boxed number, or the same string or object in memory.
    bool IsSameAs(const Value& other) const {
        const std::uint64_t difference = (_tag ^ other._tag) & ~localBit;
        if (difference == 0) return _integer == other._integer;
        // A value made of `this` in a constructor is a weak reference, while later ones own the object.
        return difference == linkBit && GetObject() == other.GetObject();
    }
    // A hash that agrees with `IsSameAs` and doesn't change when the object is destroyed.
    std::size_t IdentityHash() const {
        return IsLink() ? reinterpret_cast<std::size_t>(_link->address) : static_cast<std::size_t>(_integer);
    }
    // Compares kind and content. Objects use `Equals`, and NaN equals itself.
    friend bool operator==(const Value& a, const Value& b);

    template <class T>
    static constexpr ValueKind KindOfNumber() {
        if constexpr (std::is_same_v<T, bool>) return ValueKind::Bool;
        if constexpr (std::is_floating_point_v<T>) return sizeof(T) == 4 ? ValueKind::Float : ValueKind::Double;
        constexpr int width = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3;
        const ValueKind first = std::is_signed_v<T> ? ValueKind::Int8 : ValueKind::UInt8;
        return static_cast<ValueKind>(static_cast<int>(first) + width);
    }

private:
    struct ObjectTag {};

    Value(const Object* object, ObjectTag);

    static constexpr std::uint64_t TagOf(ValueKind kind) { return static_cast<std::uint64_t>(kind); }
    ValueKind OwnKind() const { return static_cast<ValueKind>(_tag & 0xff); }
    bool IsLink() const { return (_tag & linkBit) != 0; }
    bool HasObject() const { return OwnKind() >= ValueKind::Object && OwnKind() != ValueKind::Class; }
    Object* Linked() const;  // null once the object has expired

    bool IsKept() const { return OwnKind() >= ValueKind::Text; }
    void Keep();  // counts this value, whose bits were just copied, as one more owner
    void Drop() noexcept;
    Value& AssignShared(const Value& other);

    // Whether this value is counted in `LocalOwners`, and this thread may change that count.
    bool IsLocal() const { return (_tag & localBit) != 0 && IsMainThread(); }
    std::uint32_t& LocalOwners() const {
        return OwnKind() == ValueKind::Text ? _text->localOwners : _object->_localOwners;
    }
    // Sets the bits, which must already be counted. Releases the old content last: its destructor may read this value.
    void Replace(std::int64_t payload, std::uint64_t tag) {
        if (IsKept()) {
            if (!IsLocal() || LocalOwners() == 1) return ReplaceAndDrop(payload, tag);
            --LocalOwners();
        }
        _integer = payload;
        _tag = tag;
    }
    void ReplaceAndDrop(std::int64_t payload, std::uint64_t tag);

    static constinit inline thread_local Serials _serials;

    union {
        std::int64_t _integer = 0;
        double _real;
        String::Body* _text;
        const Object* _object;
        Life* _link;
        const Class* _class;
    };

    // The kind in the lowest byte, `linkBit`, `localBit`, and 48 bits of serial. One integer rather than separate
    // fields, because a load of several fields that were just stored one by one stalls the processor.
    std::uint64_t _tag = 0;
    static constexpr std::uint64_t linkBit = 0x100;
    static constexpr std::uint64_t localBit = 0x200;
    static constexpr int serialPlace = 16;
};
static_assert(sizeof(Value) == 16);

}  // namespace rail
