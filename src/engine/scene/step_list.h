#pragma once

#include <vector>

#include "engine/scene/behaviour.h"

namespace rail::engine {

// The behaviours subscribed to one step, in the order they joined.
class StepList {
public:
    explicit StepList(Behaviour::Step step) : _step(step) {}

    void Add(Behaviour& behaviour);  // skips duplicates and behaviours that don't override this step
    void Remove(Behaviour& behaviour);

    // Calls `act` for the behaviours present when the iteration starts.
    template <class Act>
    void Walk(const Act& act) {
        const std::size_t count = _behaviours.size();
        ++_walks;
        for (std::size_t i = 0; i < count; ++i) {
            if (Behaviour* behaviour = _behaviours[i]) act(*behaviour);
        }
        if (--_walks == 0 && _gaps > _behaviours.size() / 2) Compact();
    }

private:
    void Compact();

    const Behaviour::Step _step;
    std::vector<Behaviour*> _behaviours;  // removed entries are null
    std::size_t _gaps = 0;
    int _walks = 0;  // iterations in progress
};

}  // namespace rail::engine
