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
    Value(T number) : _kind(KindOfNumber<T>()), _serial(NextSerial()) {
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
    Value(const Class& described) : _class(&described), _kind(ValueKind::Class) {}
    Value(const Class* described) : _class(described), _kind(described == nullptr ? ValueKind::Null : ValueKind::Class) {}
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

    Value(const Value& other) : _integer(other._integer), _kind(other._kind), _isLink(other._isLink), _serial(other._serial) {
        if (_kind >= ValueKind::Text) Keep();
    }
    Value(Value&& other) noexcept
        : _integer(other._integer),
          _kind(std::exchange(other._kind, ValueKind::Null)),
          _isLink(other._isLink),
          _serial(other._serial) {}
    Value& operator=(Value other) noexcept {
        std::swap(_integer, other._integer);
        std::swap(_kind, other._kind);
        std::swap(_isLink, other._isLink);
        const std::uint64_t serial = _serial;
        _serial = other._serial;
        other._serial = serial;
        return *this;
    }
    ~Value() {
        if (_kind >= ValueKind::Text) Drop();
    }

    ValueKind Kind() const { return _isLink && Linked() == nullptr ? ValueKind::Null : _kind; }
    bool IsNull() const { return Kind() == ValueKind::Null; }
    bool IsUndefined() const { return _kind == ValueKind::Undefined; }
    bool IsInteger() const { return _kind >= ValueKind::Int8 && _kind <= ValueKind::UInt64; }
    bool IsNumber() const { return _kind >= ValueKind::Int8 && _kind <= ValueKind::Double; }

    // The content as it lies here, for those who looked at the kind first; conversions between
    // kinds are in `conversion.h`.
    bool Bool() const { return _integer != 0; }
    std::int64_t Integer() const { return _integer; }  // of UInt64: the same 64 bits
    double Real() const { return _real; }
    String Text() const;
    std::string_view TextView() const {
        return _kind == ValueKind::Text ? std::string_view(_text->text, _text->size) : std::string_view();
    }
    Object* GetObject() const {  // of objects, boxes and callables; null for all else
        if (_isLink) return Linked();
        return _kind >= ValueKind::Object && _kind != ValueKind::Class ? const_cast<Object*>(_object) : nullptr;
    }
    const Class* GetClass() const { return _kind == ValueKind::Class ? _class : nullptr; }
    Callable* GetCallable() const;      // these two too are null for all else
    Collection* GetCollection() const;
    // Whether the object lives at least as long as the value; others are only linked to.
    bool KeepsObject() const { return _kind >= ValueKind::Object && _kind != ValueKind::Class && !_isLink; }

    // Whether both are one box: the same boxing of a number, the same text or object in memory.
    bool IsSameAs(const Value& other) const;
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
    Object* Linked() const;  // null once it has ended
    void Keep() const;
    void Drop();

    static std::uint64_t NextSerial();

    union {
        std::int64_t _integer = 0;
        double _real;
        String::Body* _text;
        const Object* _object;
        Life* _link;
        const Class* _class;
    };
    ValueKind _kind = ValueKind::Null;
    bool _isLink = false;
    std::uint64_t _serial : 48 = 0;
};
static_assert(sizeof(Value) == 16);

}  // namespace rail
