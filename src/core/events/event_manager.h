#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/events/event_listener.h"
#include "core/events/events.h"
#include "data/framework/manager_base.h"

namespace rail {

// The typed event bus of a scene.
//
//     events.AddListener(Events::Kill, *this, &LeaderCard::OnKill);
//     events.Broadcast(Events::Kill, killer, killed, isSkill, snapshot);
//
// Arguments convert to the event's declared types, and a listener must take exactly those. The classes of
// pointer arguments must be complete. Listeners are called in the order they were added. Those added or
// removed during a broadcast count from the next one on. An exception in a listener ends the broadcast.
class EventManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "EventManager";

    void Init() override;
    void Clear() override;

    template <class... A, class T, class C, class... P>
        requires std::is_same_v<EventOf<A...>, EventOf<std::remove_cvref_t<P>...>>
    void AddListener(EventOf<A...> event, T& target, void (C::*action)(P...)) {
        AddListener(event.id, EventListener(target, action));
    }
    template <class... A, class T, class C, class... P>
        requires std::is_same_v<EventOf<A...>, EventOf<std::remove_cvref_t<P>...>>
    void RemoveListener(EventOf<A...> event, T& target, void (C::*action)(P...)) {
        RemoveListener(event.id, EventListener(target, action));
    }
    // These check the types at run time: the first C++ listener of an event fixes them until the last one is gone.
    void AddListener(Enum_Event eventType, EventListener listener);
    void RemoveListener(Enum_Event eventType, const EventListener& listener);  // removes the last occurrence

    template <class... A>
    void Broadcast(EventOf<A...> event, const std::type_identity_t<A>&... arguments) {
        const void* const places[] = {&arguments..., nullptr};
        Send(event.id, event::signature<A...>, places);
    }
    // For scripts: converts the values to the types that the listeners expect.
    void BroadcastValues(Enum_Event eventType, std::span<const Value> arguments);
    bool HasListener(Enum_Event eventType) const { return FindChannel(eventType) != nullptr; }

    template <class T, class C>
    void AddOnSecondEvent(T& target, void (C::*action)()) {
        AddListener(Events::OnPerSecond, target, action);
    }
    template <class T, class C>
    void RemoveOnSecondEvent(T& target, void (C::*action)()) {
        RemoveListener(Events::OnPerSecond, target, action);
    }
    template <class T, class C>
    void AddOpenPanelEvent(T& target, void (C::*action)(String)) {
        AddListener(Events::OpenPanel, target, action);
    }
    template <class T, class C>
    void RemoveOpenPanelEvent(T& target, void (C::*action)(String)) {
        RemoveListener(Events::OpenPanel, target, action);
    }

private:
    struct Channel {
        const EventSignature* signature = nullptr;  // null while only scripts listen
        std::vector<EventListener> listeners;
    };

    void RemoveAllListeners();
    void Send(Enum_Event eventType, const EventSignature& sent, const void* const* arguments);
    bool IsSkippedByPatch(Enum_Event eventType, const EventSignature& sent, const void* const* arguments);
    const std::shared_ptr<Channel>* FindSlot(Enum_Event eventType) const;
    const Channel* FindChannel(Enum_Event eventType) const;  // null if no one listens
    Channel& EditChannel(Enum_Event eventType);

    // Indexed by event id. Copied on write while a broadcast holds the channel.
    std::array<std::shared_ptr<Channel>, static_cast<std::size_t>(Enum_Event::FurnitureFurGroupChange) + 1> MyEvent;
    std::map<Enum_Event, std::shared_ptr<Channel>> _scriptEvents;  // ids outside that range
    std::set<Enum_Event> _clearedEvents;  // `Clear` has removed their listeners, so removing one again is no mistake
};

}  // namespace rail
