#pragma once

#include <utility>

#include "base/object/shared.h"
#include "engine/tween/tween.h"

namespace rail::ui {

// Stops the tween, if there is one, without completing it, and resets the handle.
inline void KillTween(Shared<engine::Tween>& tween) {
    if (const Shared<engine::Tween> running = std::exchange(tween, nullptr)) running->Kill();
}

}  // namespace rail::ui
