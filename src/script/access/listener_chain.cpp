#include "script/access/listener_chain.h"

#include <algorithm>

#include "script/access/closures.h"

namespace rail::as3r {

void ListenerChain::Add(const Shared<MethodClosure>& closure, const Ref<Object>& source) {
    _listeners.push_back({.closure = closure, .source = source});
    ++_count;
}

void ListenerChain::Remove(const std::function<bool(const MethodClosure&)>& isGone) {
    for (Listener& listener : _listeners) {
        if (!listener.closure || !isGone(*listener.closure)) continue;
        listener = {};
        --_count;
    }
    if (_calls == 0) std::erase_if(_listeners, [](const Listener& listener) { return !listener.closure; });
}

const ListenerChain::Listener* ListenerChain::Find(const std::function<bool(const MethodClosure&)>& matches) const {
    const auto found = std::ranges::find_if(
        _listeners, [&](const Listener& listener) { return listener.closure && matches(*listener.closure); });
    return found == _listeners.end() ? nullptr : &*found;
}

bool ListenerChain::HasAfter(std::size_t place) const {
    return std::any_of(_listeners.begin() + static_cast<std::ptrdiff_t>(place) + 1, _listeners.end(),
                       [](const Listener& listener) { return static_cast<bool>(listener.closure); });
}

void ListenerChain::Each(const std::function<bool(const Listener& listener)>& call) {
    struct Call {
        explicit Call(ListenerChain& given) : chain(given) { ++chain._calls; }
        ~Call() {
            if (--chain._calls == 0) chain.Remove([](const MethodClosure&) { return false; });
        }
        ListenerChain& chain;
    };
    const Call underWay(*this);
    bool hasNext = true;
    for (std::size_t place = 0; hasNext && place < _listeners.size(); ++place) {
        const Listener listener = _listeners[place];  // a copy, since it may remove itself
        if (!listener.closure) continue;
        hasNext = HasAfter(place);
        if (!call(listener)) return;
    }
}

}  // namespace rail::as3r
