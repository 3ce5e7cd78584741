#pragma once

#include <span>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class MethodClosure;

// Base of the script framework's own classes. Scripts read, write and call their described members
// by name; a class may answer for names of its own.
class AirObject : public Object {
public:
    // A field's or property's value, or a method as a bound closure. An unknown name gives null and a
    // line in the log.
    virtual Value getProperty(const Value& key);
    // Converts the value to the member's type. Throws if there is no such field or property.
    virtual void setProperty(const Value& key, const Value& value);
    // Arguments that can't be passed as they are get converted; missing ones take their defaults.
    virtual Value callProperty(const Value& key, std::span<const Value> args);
    virtual String ToString(const String& spliter) const;

    static Value getSavedThis(const MethodClosure& closure);  // the closure's owner

    // The search for what keeps an object alive is switched off: this one only ever finds nothing.
    static Shared<AS3Array> logGcRouteByType(const Value& targetType, const Value& root, bool concernAllMethodClosures,
                                             bool careInherit);
    // What it would pass over: all that holds no other objects.
    static bool filterUselessClass(const Value& value) {
        return value.Kind() != ValueKind::Object && value.Kind() != ValueKind::Callable;
    }
    static void WriteAllObjectToFile() {}
    static void flushSamples() {}
};

}  // namespace rail::as3r
