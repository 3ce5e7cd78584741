#pragma once

#include "engine/assets/asset.h"
#include "engine/scene/scene_manager.h"

namespace rail::engine {

// A prefab: a game object that is kept inactive in a private scene and instantiated on demand.
class Template final : public Asset {
public:
    Object& Content() override;
    void End() override;

    Scene scene;
};

}  // namespace rail::engine
