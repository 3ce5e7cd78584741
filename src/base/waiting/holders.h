#pragma once

#include <algorithm>
#include <vector>

#include "base/object/ref.h"

namespace rail {

// The objects that keep something on, such as a pause or muted music. It stays on until the last of them has turned it
// off for itself or was destroyed.
class Holders {
public:
    // Repeated calls count once.
    void Set(const Object& holder, bool holds) {
        std::erase_if(_holders, [&](const Holder& other) { return !other || other == &holder; });
        if (holds) _holders.emplace_back(holder);
    }
    void Clear() { _holders.clear(); }

    bool IsHeld() const {
        return std::ranges::any_of(_holders, [](const Holder& holder) { return bool(holder); });
    }

private:
    using Holder = Ref<const Object>;

    std::vector<Holder> _holders;
};

}  // namespace rail
