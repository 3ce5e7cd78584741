#pragma once

#include <span>

#include "base/value/value.h"

namespace rail {

// A type-erased function: a script function, closure or bound method. Owned by `Shared`.
class Callable : public Object {
public:
    Callable() : Object(Category::Callable) {}

    // Exceptions propagate; a script error arrives as `ScriptException`.
    virtual Value Call(std::span<const Value> arguments) = 0;
};

}  // namespace rail
