#pragma once

#include "engine/scene/behaviour.h"

namespace rail::engine {

// Clips its descendants to its rectangle. What it hides takes no pointer hits.
class Mask final : public Behaviour {
public:
    bool isInverted = false;  // cuts its rectangle out of them instead
};

}  // namespace rail::engine
