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

// A member function of any class, as the compiler stores it, with the class erased. All methods of
// one signature share the code that calls them.
struct MethodBody {
    alignas(void*) std::byte bytes[2 * sizeof(void*)];
};

struct Signature {
    Value (*invoke)(const MethodBody& body, void* self, std::span<const Value> arguments);
    const Type* result;  // null when nothing is returned
    std::span<const Type* const> parameters;
    bool hasRest;  // takes any number of further arguments

    std::size_t FixedCount() const { return parameters.size() - (hasRest ? 1 : 0); }
};

class Method {
public:
    std::string name;
    const Class* owner;
    const Signature* signature;
    MethodBody body;
    std::vector<Value> defaults;  // of the last parameters, those before the rest if it has one
    bool isStatic = false;

    // `self` is the object for classes of objects, the struct itself for value types, null for static
    // methods. Arguments that are missing at the end take their defaults.
    Value Call(void* self, std::span<const Value> arguments) const;
    int Match(std::span<const Value> arguments) const;  // the more the better they suit; 0 when they can't be passed
    std::size_t RequiredCount() const { return signature->FixedCount() - defaults.size(); }
    std::string Describe() const;  // "SetParent(Transform, bool)"
};

// The overload that suits the arguments best, null when none does.
const Method* FindOverload(std::span<const Method* const> overloads, std::span<const Value> arguments);
// Says what was asked and what there is.
[[noreturn]] void ThrowNoOverload(std::span<const Method* const> overloads, std::string_view name,
                                  std::span<const Value> arguments);

// A field, or a property made of a getter and a setter.
class Field {
public:
    std::string name;
    const Class* owner;
    const Type* type;
    std::ptrdiff_t offset = 0;  // of plain fields, from the object's start
    const Signature* getter = nullptr;
    const Signature* setter = nullptr;
    MethodBody getterBody{};
    MethodBody setterBody{};
    bool isReadOnly = false;
    bool isStatic = false;  // then `offset` is an address
    bool isStored = false;  // part of the object's saved state: copies and files carry it

    Value Get(const void* self) const;
    // Throws and changes nothing if the value doesn't fit or the field is read only.
    void Set(void* self, const Value& value) const;
};

// What scripts, tables, templates, settings and the console know of a class. What is not described
// can't be reached by them. Members keep the order of their description.
class Class {
public:
    std::string_view Name() const { return _name; }            // in full, with its namespaces
    std::string_view ShortName() const { return _shortName; }  // the part behind the last dot
    const Class* Base() const { return _base; }
    bool IsA(const Class& other) const;
    bool IsStruct() const { return _isStruct; }
    const Type* ValueType() const { return _valueType; }  // of structs that can be copied
    bool HasPlainValues() const { return _valueType != nullptr && _valueType->plainSize != 0; }

    std::span<const Field* const> Fields() const { return _fields; }  // its own, not the base's
    std::span<const Method* const> Methods() const { return _methods; }
    const Field* FindField(std::string_view name) const;  // its own, then its bases'
    std::span<const Method* const> FindMethods(
        std::string_view name) const;  // overloads; the nearest class that has any
    const Method* FindMethod(std::string_view name, std::span<const Value> arguments) const;  // the best overload

    // For those who own what they make: trees, files, tables. Throws for a class that can't be made from nothing.
    std::unique_ptr<Object> Create() const;

    // What scripts may make.
    std::span<const Method* const> Constructors() const { return _constructors; }
    Value Make(std::span<const Value> arguments) const;

    // These find the member by name each time; who does it often keeps the `Field` or `Method`.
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

// The named numbers of an enumeration, in the order of their declaration.
class Enumeration {
public:
    struct Member {
        std::string_view name;
        std::int64_t value;
        std::string_view text = {};  // the description that players or designers read
    };

    std::string name;
    std::vector<Member> members;

    const Member* Find(std::string_view memberName) const;
    const Member* Find(std::int64_t value) const;  // the first of that value
};

}  // namespace rail
