#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "engine/time/callback.h"

namespace rail::engine {

// Functions that are told of an event in the order they were added. One that was added with an
// object stays for as long as that lives.
template <class... Arguments>
class Listeners {
public:
    using Function = std::function<void(Arguments...)>;

    void Add(Function listener) { _listeners.push_back({nullptr, std::move(listener)}); }
    void Add(const Object& owner, Function listener) { _listeners.push_back({owner, std::move(listener)}); }
    void Remove(const Object& owner) {
        std::erase_if(_listeners, [&](const Listener& listener) { return listener.owner == &owner; });
    }

    void Tell(Arguments... arguments) {
        std::erase_if(_listeners, [](const Listener& listener) { return listener.HasEnded(); });
        const std::vector<Listener> listeners = _listeners;  // they may come and go meanwhile
        for (const Listener& listener : listeners) {
            if (!listener.HasEnded()) Callback::Run([&] { listener.function(arguments...); });
        }
    }

private:
    struct Listener {
        bool HasEnded() const { return owner.WasSet() && !owner; }

        Ref<const Object> owner;
        Function function;
    };

    std::vector<Listener> _listeners;
};

}  // namespace rail::engine
