#pragma once

#include <utility>

#include "base/object/object.h"

namespace rail {

// A mutable value that several owners share through `Shared`.
template <class T>
class ValueObject : public Object {
public:
    explicit ValueObject(T v) : Value(std::move(v)) {}

    T Value;
};

}  // namespace rail
