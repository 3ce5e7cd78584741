#pragma once

#include <vector>

#include "engine/scene/behaviour.h"

namespace rail::engine {

// The behaviours that take part in one step, in the order they joined.
class StepList {
public:
    explicit StepList(Behaviour::Step step) : _step(step) {}

    void Add(Behaviour& behaviour);  // unless it is there, or has no body for this step
    void Remove(Behaviour& behaviour);

    // Calls `act` for those that were there at the beginning.
    template <class Act>
    void Walk(const Act& act) {
        const std::size_t count = _behaviours.size();
        ++_walks;
        for (std::size_t i = 0; i < count; ++i) {
            if (Behaviour* behaviour = _behaviours[i]) act(*behaviour);
        }
        if (--_walks == 0 && _gaps > _behaviours.size() / 2) CloseGaps();
    }

private:
    void CloseGaps();

    const Behaviour::Step _step;
    std::vector<Behaviour*> _behaviours;  // null where one has left
    std::size_t _gaps = 0;
    int _walks = 0;  // under way
};

}  // namespace rail::engine
