#pragma once

#include "engine/scene/transform.h"

namespace rail::home {

// Attaches a performer or a prop to a marked place in a staged scene. It keeps its size.
inline void PutIntoSlot(engine::Transform& thing, engine::Transform& slot) {
    thing.SetParent(&slot);
    thing.SetLocalPosition({});
    thing.SetLocalRotation({});
}

}  // namespace rail::home
