#pragma once

#include "base/object/ref.h"
#include "engine/scene/component.h"

namespace rail {

namespace engine {
class Camera;
class LODGroup;
}  // namespace engine

// A scene authoring aid that reports what the camera sees.
class SceneViewAlign final : public engine::Component {
public:
    void Execute(const engine::LODGroup& r);  // logs the group's visible LOD level

    Ref<engine::Camera> cam;  // defaults to the free camera's
};

}  // namespace rail
