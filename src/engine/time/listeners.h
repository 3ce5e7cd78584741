#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "engine/time/callback.h"

namespace rail::engine {

// Callbacks, called in the order they were added. One added with an owner is removed when the owner expires.
template <class... Arguments>
class Listeners {
public:
    using Function = std::function<void(Arguments...)>;

    void Add(Function listener) { ListToChange().push_back({nullptr, std::move(listener)}); }
    void Add(const Object& owner, Function listener) { ListToChange().push_back({owner, std::move(listener)}); }
    void Remove(const Object& owner) {
        std::erase_if(ListToChange(), [&](const Listener& listener) { return listener.owner == &owner; });
    }

    void Notify(Arguments... arguments) {
        if (std::ranges::any_of(*_listeners, &Listener::HasEnded)) {
            std::erase_if(ListToChange(), [](const Listener& listener) { return listener.HasEnded(); });
        }
        const std::shared_ptr<const List> listeners = _listeners;
        for (const Listener& listener : *listeners) {
            if (!listener.HasEnded()) Callback::Run([&] { listener.function(arguments...); });
        }
    }

private:
    struct Listener {
        bool HasEnded() const { return owner.WasSet() && !owner; }

        Ref<const Object> owner;
        Function function;
    };
    using List = std::vector<Listener>;

    // Copy on write, so that listeners can be added and removed during a notification.
    List& ListToChange() {
        if (_listeners.use_count() > 1) _listeners = std::make_shared<List>(*_listeners);
        return *_listeners;
    }

    std::shared_ptr<List> _listeners = std::make_shared<List>();
};

}  // namespace rail::engine
