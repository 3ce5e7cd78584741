#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"

namespace rail {

class Callable;
class Collection;

enum class ValueKind : std::uint8_t {
    Null,
    Undefined,  // the script world's marker for "never set"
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
    Struct,  // a value type, a vector say, in a box of its own
    Class,
    Callable,
};

std::string_view KindName(ValueKind kind);

// What passes between the program, its scripts and its files when the type is known only at run
// time. Sixteen bytes, and numbers allocate nothing. An object that has `Shared` owners is kept by
// the value too; any other is linked to, and the value reads as null once the object has ended.
//
// Scripts can tell two separately boxed 1s apart, while a value read twice is the same box. So each
// boxing of a number takes a new serial, which copies keep.
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    template <class T>
        requires std::is_arithmetic_v<T>
    Value(T number) : _tag(TagOf(KindOfNumber<T>()) | NextSerial() << serialPlace) {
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
        // A script machine puts the same object into the same place again and again.
        if (!other.IsKept() || !IsSameAs(other)) *this = Value(other);
        return *this;
    }
    Value& operator=(Value&& other) noexcept {
        Value taken(std::move(other));  // leaves with what was here
        std::swap(_integer, taken._integer);
        std::swap(_tag, taken._tag);
        return *this;
    }
    ~Value() {
        if (IsKept()) Drop();
    }

    ValueKind Kind() const { return IsLink() && Linked() == nullptr ? ValueKind::Null : OwnKind(); }
    bool IsNull() const { return Kind() == ValueKind::Null; }
    bool IsUndefined() const { return OwnKind() == ValueKind::Undefined; }
    bool IsInteger() const { return OwnKind() >= ValueKind::Int8 && OwnKind() <= ValueKind::UInt64; }
    bool IsNumber() const { return OwnKind() >= ValueKind::Int8 && OwnKind() <= ValueKind::Double; }

    // The content as it lies here, for those who looked at the kind first; conversions between
    // kinds are in `conversion.h`.
    bool Bool() const { return _integer != 0; }
    std::int64_t Integer() const { return _integer; }  // of UInt64: the same 64 bits
    double Real() const { return _real; }
    String Text() const;
    std::string_view TextView() const {
        return OwnKind() == ValueKind::Text ? std::string_view(_text->text, _text->size) : std::string_view();
    }
    Object* GetObject() const {  // of objects, boxes and callables; null for all else
        if (IsLink()) return Linked();
        return HasObject() ? const_cast<Object*>(_object) : nullptr;
    }
    const Class* GetClass() const { return OwnKind() == ValueKind::Class ? _class : nullptr; }
    Callable* GetCallable() const;  // these two too are null for all else
    Collection* GetCollection() const;
    // Whether the object lives at least as long as the value; others are only linked to.
    bool KeepsObject() const { return HasObject() && !IsLink(); }

    // Whether both are one box: the same boxing of a number, the same text or object in memory.
    bool IsSameAs(const Value& other) const { return _integer == other._integer && _tag == other._tag; }
    // Same kind and same content; objects say themselves what they equal, and NaN equals itself.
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
    Object* Linked() const;  // null once it has ended

    bool IsKept() const { return OwnKind() >= ValueKind::Text; }
    void Keep() const;
    void Drop();

    static std::uint64_t NextSerial() {
        if (_nextSerial % serialBlock == 0) [[unlikely]]
            _nextSerial = TakeSerials();
        return _nextSerial++;
    }
    static std::uint64_t TakeSerials();

    // Threads draw serials in blocks, so that boxing a number shares nothing between them.
    static constexpr std::uint64_t serialBlock = 1 << 16;
    static constinit inline thread_local std::uint64_t _nextSerial = 0;

    union {
        std::int64_t _integer = 0;
        double _real;
        String::Body* _text;
        const Object* _object;
        Life* _link;
        const Class* _class;
    };

    // The kind in the lowest byte, a bit for a link, and 48 bits of serial. In one number, since a copy that
    // stores parts and then loads them together waits for them.
    std::uint64_t _tag = 0;
    static constexpr std::uint64_t linkBit = 0x100;
    static constexpr int serialPlace = 16;
};
static_assert(sizeof(Value) == 16);

}  // namespace rail
