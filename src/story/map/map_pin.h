#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::story {

// An icon that stands on the world map. Its object belongs to the scene and may be gone.
struct MapPin {
    // Turns it about the vertical axis, if it is shown.
    void Face(engine::Vector3 viewer) const {
        if (!object || !object->IsActiveSelf()) return;
        engine::Transform& transform = object->GetTransform();
        const engine::Vector3 toViewer = viewer - transform.Position();
        engine::Vector3 angles = transform.LocalEulerAngles();
        angles.y = engine::Quaternion::LookRotation({toViewer.x, 0, toViewer.z}).EulerAngles().y;
        transform.SetLocalEulerAngles(angles);
    }

    Ref<engine::GameObject> object;
    std::int32_t id = 0;  // of its record
};

}  // namespace rail::story
