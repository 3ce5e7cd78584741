#pragma once

#include <functional>
#include <type_traits>

#include "engine/time/callback.h"

namespace rail::engine {

// Calls a function that others set, as any callback. It may be replaced while it runs; none is no call.
template <class... A>
void Tell(const std::function<void(A...)>& listener, const std::type_identity_t<A>&... arguments) {
    if (!listener) return;
    const std::function<void(A...)> kept = listener;
    Callback::Run([&] { kept(arguments...); });
}

}  // namespace rail::engine
