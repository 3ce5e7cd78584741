#pragma once

#include <memory>
#include <utility>

namespace rail {

// Makes a manager, factory or other object whose set-up its classes override. A constructor
// can't reach the overrides of the classes above it, so `SetUp` runs them on the complete object.
template <class T, class... Arguments>
std::unique_ptr<T> Make(Arguments&&... arguments) {
    auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
    made->SetUp();
    return made;
}

}  // namespace rail
