#pragma once

#include "base/registry/type.h"

namespace rail {
class Field;
class Method;
}  // namespace rail

namespace rail::as3r {

// The one member that a value has under a name: a field or property, a method, or neither, which is
// also the answer for a method with overloads.
struct Member {
    const Class* type;  // whose members were looked through
    const Field* field = nullptr;
    const Method* method = nullptr;
    bool isOverloaded = false;
    bool isOfAirObject = false;  // the value answers for its members itself

    explicit operator bool() const { return field != nullptr || method != nullptr; }
};

// A class value has the static members of the class that it names. `name` must be a text; asked
// again for the same class and the same text in memory, as the lines of a script do, this compares two
// pointers. What is answered stays until the thread's next search.
const Member& FindMember(const Value& from, const Value& name);
const Member& FindMember(const Object& object, const Value& name);

const Class& MemberClassOf(const Value& value);

// What a member takes as the object that it belongs to; a text can be one too.
class Receiver {
public:
    explicit Receiver(const Value& value) {
        if (value.Kind() == ValueKind::Object) {
            _place = value.GetObject();
        } else if (value.Kind() == ValueKind::Text) {
            _text = value.Text();
            _place = &_text;
        } else {
            _place = SelfOf(value);
        }
    }
    Receiver(const Receiver&) = delete;
    Receiver& operator=(const Receiver&) = delete;

    void* Get() const { return _place; }

private:
    String _text;
    void* _place;
};

}  // namespace rail::as3r
