#pragma once

#include <optional>

#include "engine/math/bounds.h"
#include "engine/scene/game_object.h"

namespace rail::home {

// The box around a model's meshes, in world space. Skinned meshes count only if there are no others.
std::optional<engine::Bounds> MeasureModel(const engine::GameObject& model);

// Gives the model a box collider around its meshes, and leaves it at the world's origin. False if it has no meshes.
bool FitBoxCollider(engine::GameObject& model);

}  // namespace rail::home
