#pragma once

#include <utility>

#include "base/object/object.h"

namespace rail {

// A value that several can see and change; who needs it keeps a `Shared` of this.
template <class T>
class ValueObject : public Object {
public:
    explicit ValueObject(T v) : Value(std::move(v)) {}

    T Value;
};

}  // namespace rail
