#pragma once

#include <functional>
#include <type_traits>

#include "engine/time/callback.h"

namespace rail::engine {

// Calls `listener`, if set, guarded by `Callback`. The listener may be replaced while it runs.
template <class... A>
void Notify(const std::function<void(A...)>& listener, const std::type_identity_t<A>&... arguments) {
    if (!listener) return;
    const std::function<void(A...)> kept = listener;
    Callback::Run([&] { kept(arguments...); });
}

}  // namespace rail::engine
