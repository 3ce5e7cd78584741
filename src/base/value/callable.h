#pragma once

#include <span>

#include "base/value/value.h"

namespace rail {

// Something that can be called without knowing its type: a script function, a closure, a bound
// method. Held by `Shared`.
class Callable : public Object {
public:
    Callable() : Object(Nature::Callable) {}

    // Throws what the callee throws; a script's error comes as `ScriptException`.
    virtual Value Call(std::span<const Value> arguments) = 0;
};

}  // namespace rail
