#include "battle/buffs/listening.h"

namespace rail::battle {

void BuffListeners::Add(Enum_Event event, EventListener listener) {
    Peers().events->AddListener(event, listener);
    _listeners.emplace_back(event, std::move(listener));
}

void BuffListeners::RemoveAll() {
    // At the end of a scene the event manager may have dropped its listeners first.
    EventManager* events = Peers().events;
    for (const auto& [event, listener] : _listeners) {
        if (events != nullptr && events->HasListener(event)) events->RemoveListener(event, listener);
    }
    _listeners.clear();
}

}  // namespace rail::battle
