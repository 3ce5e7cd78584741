#pragma once

#include <span>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class MethodClosure;

// The base of the script framework's classes. Scripts access reflected members by name, and a subclass may handle
// further names.
class AirObject : public Object {
public:
    // Returns a field, a property or a bound method. Logs an unknown name and returns null.
    virtual Value getProperty(const Value& key);
    // Converts the value to the member's type. Throws if there is no such field or property.
    virtual void setProperty(const Value& key, const Value& value);
    // Converts arguments as needed. Missing ones take their defaults.
    virtual Value callProperty(const Value& key, std::span<const Value> args);
    virtual String ToString(const String& spliter) const;

    static Value getSavedThis(const MethodClosure& closure);  // the closure's owner

    // Searching for what keeps an object alive is disabled, so this finds nothing.
    static Shared<AS3Array> logGcRouteByType(const Value& targetType, const Value& root, bool concernAllMethodClosures,
                                             bool careInherit);
    // True for values that can't hold other objects, which that search would skip.
    static bool filterUselessClass(const Value& value) {
        return value.Kind() != ValueKind::Object && value.Kind() != ValueKind::Callable;
    }
    static void WriteAllObjectToFile() {}
    static void flushSamples() {}
};

}  // namespace rail::as3r
