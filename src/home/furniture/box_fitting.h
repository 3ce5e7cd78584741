#pragma once

#include "engine/scene/game_object.h"

namespace rail::home {

// Gives the model a box collider around its meshes, and leaves it at the world's origin. Skinned meshes count only if
// there are no others. Returns false if it has no meshes.
bool FitBoxCollider(engine::GameObject& model);

}  // namespace rail::home
