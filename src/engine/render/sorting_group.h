#pragma once

#include "engine/scene/behaviour.h"

namespace rail::engine {

// Gives all renderers on and below its object one place in the drawing order.
class SortingGroup final : public Behaviour {
public:
    int sortingLayer = 0;
    int sortingOrder = 0;
};

}  // namespace rail::engine
