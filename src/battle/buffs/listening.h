#pragma once

#include <utility>
#include <vector>

#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "core/events/event_manager.h"

namespace rail::battle {

// The event listeners of one buff.
class BuffListeners {
public:
    void Add(Enum_Event event, EventListener listener);
    void RemoveAll();

private:
    std::vector<std::pair<Enum_Event, EventListener>> _listeners;
};

// Lets a lasting kind listen to battle events, from its `OnStart` until it ends:
//
//     Listen(Events::UnitKilled, &BuffSelfTriggerUnitKilled::OnUnitKilled);
//
// A broadcast that is under way when the buff ends still reaches it.
template <class Base>
class Listening : public Base {
public:
    void OnEnd() override {
        _listeners.RemoveAll();
        Base::OnEnd();
    }

protected:
    template <class... A, class Kind, class... P>
        requires std::is_same_v<EventOf<A...>, EventOf<std::remove_cvref_t<P>...>>
    void Listen(EventOf<A...> event, void (Kind::*handler)(P...)) {
        // What its own start set off may have ended it already, and then nothing would remove the listener.
        if (!this->IsEnd()) _listeners.Add(event.id, EventListener(static_cast<Kind&>(*this), handler));
    }

private:
    BuffListeners _listeners;
};

}  // namespace rail::battle
