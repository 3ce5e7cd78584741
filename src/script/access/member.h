#pragma once

#include "base/registry/type.h"

namespace rail {
class Field;
class Method;
}  // namespace rail

namespace rail::as3r {

// The result of a member lookup: a field or property, a method, or neither. An overloaded method counts as neither.
struct Member {
    const Class* type;  // the class that was searched
    const Field* field = nullptr;
    const Method* method = nullptr;
    bool isOverloaded = false;
    bool isOfAirObject = false;  // the object resolves its members itself

    explicit operator bool() const { return field != nullptr || method != nullptr; }
};

// For a class value, finds static members. `name` must be a string. Results are cached by class and string identity, so
// a repeated lookup compares two pointers. The reference is valid until this thread's next lookup.
const Member& FindMember(const Value& from, const Value& name);
const Member& FindMember(const Object& object, const Value& name);

const Class& MemberClassOf(const Value& value);

// The `self` pointer for a member access. Strings can be receivers too.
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
