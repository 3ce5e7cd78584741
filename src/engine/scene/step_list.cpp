/*
 * Stores each behaviour's index in the behaviour itself, so that leaving the list needs no search.
 */
#include "engine/scene/step_list.h"

namespace rail::engine {

void StepList::Add(Behaviour& behaviour) {
    std::uint32_t& place = behaviour._places[_step];
    const bool isUnused = (behaviour._unusedSteps >> _step & 1) != 0;
    if (isUnused || place != Behaviour::notListed) return;
    place = static_cast<std::uint32_t>(_behaviours.size());
    _behaviours.push_back(&behaviour);
}

void StepList::Remove(Behaviour& behaviour) {
    std::uint32_t& place = behaviour._places[_step];
    if (place == Behaviour::notListed) return;
    // Nulled rather than erased, because a running Walk goes by index.
    _behaviours[place] = nullptr;
    place = Behaviour::notListed;
    ++_gaps;
}

void StepList::Compact() {
    std::erase(_behaviours, nullptr);
    // Erasing shifted the entries, so their stored indices are rewritten.
    for (std::size_t i = 0; i < _behaviours.size(); ++i) _behaviours[i]->_places[_step] = static_cast<std::uint32_t>(i);
    _gaps = 0;
}

}  // namespace rail::engine
