#pragma once

#include "engine/scene/behaviour.h"

namespace rail::engine {

// Clips its descendants to its rectangle: the pointer doesn't hit them outside it.
class Mask final : public Behaviour {};

}  // namespace rail::engine
