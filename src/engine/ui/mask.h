#pragma once

#include "engine/scene/behaviour.h"

namespace rail::engine {

// Clips its descendants to its rectangle. What it hides takes no pointer hits.
class Mask final : public Behaviour {
public:
    bool isInverted = false;  // hides them inside its rectangle instead of outside
};

}  // namespace rail::engine
