#pragma once

#include <cstddef>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/registry/type.h"

namespace rail {

// A type-erased member function pointer, so that all methods with one signature share their calling code.
struct MethodBody {
    alignas(void*) std::byte bytes[2 * sizeof(void*)];
};

struct Signature {
    Value (*invoke)(const MethodBody& body, void* self, std::span<const Value> arguments);
    const Type* result;  // null for void
    std::span<const Type* const> parameters;
    bool hasRest;  // variadic

    std::size_t FixedCount() const { return parameters.size() - (hasRest ? 1 : 0); }
};

class Method {
public:
    std::string name;
    const Class* owner;
    const Signature* signature;
    MethodBody body;
    std::vector<Value> defaults;  // for the trailing parameters, not counting a variadic one
    bool isStatic = false;

    // `self` points to the object or struct, and is null for static methods. Missing trailing arguments take their
    // defaults.
    Value Call(void* self, std::span<const Value> arguments) const;
    int Match(std::span<const Value> arguments) const;  // higher is a better match; 0 if not callable
    std::size_t RequiredCount() const { return signature->FixedCount() - defaults.size(); }
    std::string Describe() const;  // "SetParent(Transform, bool)"
};

// Returns the best overload for the arguments, or null if none matches.
const Method* FindOverload(std::span<const Method* const> overloads, std::span<const Value> arguments);
// The message lists the arguments and the available overloads.
[[noreturn]] void ThrowNoOverload(std::span<const Method* const> overloads, std::string_view name,
                                  std::span<const Value> arguments);

// A field, or a property made of a getter and a setter.
class Field {
public:
    std::string name;
    const Class* owner;
    const Type* type;
    std::ptrdiff_t offset = 0;  // of a data member, from the start of the object
    const Signature* getter = nullptr;
    const Signature* setter = nullptr;
    MethodBody getterBody{};
    MethodBody setterBody{};
    bool isReadOnly = false;
    bool isStatic = false;  // then `offset` is an address
    bool isStored = false;  // included when the object is copied or serialized

    Value Get(const void* self) const;
    // Throws, leaving the field unchanged, if the value can't be converted or the field is read-only.
    void Set(void* self, const Value& value) const;
};

// Reflection data for a class, used by scripts, tables, templates, settings and the console. They can reach only
// registered members. Members stay in registration order.
class Class {
public:
    std::string_view Name() const { return _name; }            // fully qualified
    std::string_view ShortName() const { return _shortName; }  // the part after the last dot
    const Class* Base() const { return _base; }
    bool IsA(const Class& other) const;
    bool IsStruct() const { return _isStruct; }
    const Type* ValueType() const { return _valueType; }  // for copyable structs
    bool HasPlainValues() const { return _valueType != nullptr && _valueType->plainSize != 0; }

    std::span<const Field* const> Fields() const { return _fields; }  // without inherited ones
    std::span<const Method* const> Methods() const { return _methods; }
    const Field* FindField(std::string_view name) const;  // also searches base classes
    std::span<const Method* const> FindMethods(
        std::string_view name) const;  // overloads from the nearest class that has any
    const Method* FindMethod(std::string_view name, std::span<const Value> arguments) const;  // the best overload

    // Default-constructs an instance for the caller to own. Throws if the class has no default constructor.
    std::unique_ptr<Object> Create() const;

    // The constructors that scripts may call.
    std::span<const Method* const> Constructors() const { return _constructors; }
    Value Make(std::span<const Value> arguments) const;

    // These look the member up by name on every call. In hot paths, cache the `Field` or `Method`.
    Value Get(const Object& object, std::string_view field) const;
    void Set(Object& object, std::string_view field, const Value& value) const;
    Value Call(Object* object, std::string_view method, std::span<const Value> arguments) const;

private:
    friend class ClassRegistry;
    friend class ClassBuilderBase;

    struct Names {
        const Field* field = nullptr;
        std::vector<const Method*> methods;
    };

    const Names* FindName(std::string_view name) const;

    std::string _name;
    std::string_view _shortName;
    const Class* _base = nullptr;
    bool _isStruct = false;
    const Type* _valueType = nullptr;
    std::unique_ptr<Object> (*_create)() = nullptr;
    std::deque<Field> _ownedFields;
    std::deque<Method> _ownedMethods;
    std::vector<const Field*> _fields;
    std::vector<const Method*> _methods;
    std::vector<const Method*> _constructors;
    std::unordered_map<std::string_view, Names> _byName;
};

// Reflection data for an enum: its members in declaration order.
class Enumeration {
public:
    struct Member {
        std::string_view name;
        std::int64_t value;
        std::string_view text = {};  // display text for players or designers
    };

    std::string name;
    std::vector<Member> members;

    const Member* Find(std::string_view memberName) const;
    const Member* Find(std::int64_t value) const;  // the first member with that value
};

}  // namespace rail
