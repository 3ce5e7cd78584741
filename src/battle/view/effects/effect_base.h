#pragma once

#include "base/object/ref.h"
#include "data/framework/product.h"
#include "engine/scene/game_object.h"

namespace rail {

// The base of what battles show besides units.
class EffectBase : public Product {
public:
    Ref<engine::GameObject> _container;  // all of it in the scene
};

}  // namespace rail
