#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "engine/time/callback.h"

namespace rail::engine {

// Calls `listener`, if set, guarded by `Callback`. The listener may be replaced while it runs.
template <class... A>
void Notify(const std::function<void(A...)>& listener, const std::type_identity_t<A>&... arguments) {
    if (!listener) return;
    const std::function<void(A...)> kept = listener;
    Callback::Run([&] { kept(arguments...); });
}

// Returns a function that calls `listener` only the first time, whichever of its copies is called.
inline std::function<void()> Once(std::function<void()> listener) {
    if (!listener) return nullptr;
    return [pending = std::make_shared<std::function<void()>>(std::move(listener))] {
        if (const std::function<void()> due = std::exchange(*pending, nullptr)) due();
    };
}

}  // namespace rail::engine
