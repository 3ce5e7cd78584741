#pragma once

#include <cstdint>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "core/events/event_listener.h"
#include "data/framework/manager_base.h"
#include "records/enum_event.h"

namespace rail {

// The typed event bus of a scene. The first listener of an event fixes its argument types until its
// last one is gone; adding, removing or broadcasting with others is an error.
//
//     events.AddListener(Enum_Event::Kill, *this, &LeaderCard::OnKill);
//     events.Broadcast(Enum_Event::Kill, killer, killed, isSkill, snapshot);
//
// Listeners are called in the order they were added. Those added or removed during a broadcast
// count from the next one on. An error in a listener ends the broadcast.
class EventManager : public ManagerBase {
public:
    void Init() override;
    void Clear() override;

    template <class T, class C, class... A>
    void AddListener(Enum_Event eventType, T& target, void (C::*action)(A...)) {
        AddListener(eventType, EventListener(target, action));
    }
    template <class T, class C, class... A>
    void RemoveListener(Enum_Event eventType, T& target, void (C::*action)(A...)) {
        RemoveListener(eventType, EventListener(target, action));
    }
    void AddListener(Enum_Event eventType, EventListener listener);
    void RemoveListener(Enum_Event eventType, const EventListener& listener);  // its last occurrence

    template <class... A>
    void Broadcast(Enum_Event eventType, const A&... arguments) {
        // A patch hears of one argument also where no one listens.
        if (sizeof...(A) != 1 && !HasListener(eventType)) return;
        const std::tuple<event::Sent<A>..., char> sent(arguments..., 0);
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            const void* const places[] = {&std::get<I>(sent)..., nullptr};
            Send(eventType, event::signature<A...>, places);
        }(std::index_sequence_for<A...>());
    }
    // From scripts: the values take the types that the listeners expect.
    void BroadcastValues(Enum_Event eventType, std::span<const Value> arguments);
    bool HasListener(Enum_Event eventType) const { return MyEvent.contains(eventType); }

    template <class T, class C>
    void AddOnSecondEvent(T& target, void (C::*action)()) {
        AddListener(Enum_Event::OnPerSecond, target, action);
    }
    template <class T, class C>
    void RemoveOnSecondEvent(T& target, void (C::*action)()) {
        RemoveListener(Enum_Event::OnPerSecond, target, action);
    }
    template <class T, class C>
    void AddOpenPanelEvent(T& target, void (C::*action)(String)) {
        AddListener(Enum_Event::OpenPanel, target, action);
    }
    template <class T, class C>
    void RemoveOpenPanelEvent(T& target, void (C::*action)(String)) {
        RemoveListener(Enum_Event::OpenPanel, target, action);
    }

private:
    // Never empty. A broadcast keeps the list that it began with.
    using Listeners = std::shared_ptr<const std::vector<EventListener>>;

    void Send(Enum_Event eventType, const EventSignature& sent, const void* const* arguments);

    std::unordered_map<Enum_Event, Listeners> MyEvent;
};

}  // namespace rail
