#pragma once

#include "engine/assets/asset.h"
#include "engine/scene/scene_manager.h"

namespace rail::engine {

// A game object that sleeps in a scene of its own until someone wants copies of it.
class Template final : public Asset {
public:
    Object& Content() override;
    void End() override;

    Scene scene;
};

}  // namespace rail::engine
