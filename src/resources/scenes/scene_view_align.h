#pragma once

#include "base/object/ref.h"
#include "engine/scene/component.h"

namespace rail {

namespace engine {
class Camera;
class LODGroup;
}  // namespace engine

// Tells whoever builds a scene what its camera sees.
class SceneViewAlign final : public engine::Component {
public:
    void Execute(const engine::LODGroup& r);  // logs the level of detail that the group shows

    Ref<engine::Camera> cam;  // that of the free camera, unless one is set
};

}  // namespace rail
