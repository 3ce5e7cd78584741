#pragma once

#include <memory>
#include <utility>

namespace rail {

// Constructs an object, then calls its `SetUp`. A constructor can't call overrides in derived classes, so classes with
// virtual initialization (managers, factories) are created this way.
template <class T, class... Arguments>
std::unique_ptr<T> Make(Arguments&&... arguments) {
    auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
    made->SetUp();
    return made;
}

}  // namespace rail
