#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace rail::containers {

// A multicast event. Listeners run in the order they were added; changes during a dispatch apply from the next one.
template <class... Arguments>
class Event {
public:
    using Listener = std::function<void(const Arguments&...)>;

    // Returns an id for `Remove`. A listener added twice is called twice.
    int Add(Listener listener) {
        auto changed = _listeners == nullptr ? std::make_shared<List>() : std::make_shared<List>(*_listeners);
        changed->emplace_back(++_last, std::move(listener));
        _listeners = std::move(changed);
        return _last;
    }
    void Remove(int id) {
        if (IsEmpty()) return;
        auto changed = std::make_shared<List>(*_listeners);
        std::erase_if(*changed, [&](const auto& entry) { return entry.first == id; });
        _listeners = std::move(changed);
    }
    void Clear() { _listeners.reset(); }

    bool IsEmpty() const { return _listeners == nullptr || _listeners->empty(); }
    void Raise(const Arguments&... arguments) const {
        const auto called = _listeners;
        if (called == nullptr) return;
        for (const auto& [id, listener] : *called) listener(arguments...);
    }

private:
    using List = std::vector<std::pair<int, Listener>>;

    std::shared_ptr<const List> _listeners;
    int _last = 0;
};

}  // namespace rail::containers
