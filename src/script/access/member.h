#pragma once

#include "base/registry/type.h"

namespace rail {
class Field;
class Method;
}  // namespace rail

namespace rail::as3r {

// The one member that a class has under a name: a field or property, a method, or neither, which
// is also the answer for a method with overloads.
struct Member {
    const Field* field = nullptr;
    const Method* method = nullptr;
    bool isOverloaded = false;

    explicit operator bool() const { return field != nullptr || method != nullptr; }
};

// `name` must be a text. Asked again for the same class and the same text in memory, it compares
// two pointers.
const Member& FindMember(const Class& type, const Value& name);

// The class whose members a value has: of a class value that class itself, for its static ones.
const Class& MemberClassOf(const Value& value);

// What a member takes as the object that it belongs to: a text too can be one.
class Receiver {
public:
    explicit Receiver(const Value& value) : _text(value.Text()), _place(_text.IsNull() ? SelfOf(value) : &_text) {}
    void* Get() const { return const_cast<void*>(_place); }

private:
    String _text;
    const void* _place;
};

}  // namespace rail::as3r
