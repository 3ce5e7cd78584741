#pragma once

#include <functional>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"

namespace rail::as3r {

class MethodClosure;

// Listeners in the order they were added, each with the object it was registered on. The chain may be modified during a
// dispatch.
class ListenerChain {
public:
    struct Listener {
        Shared<MethodClosure> closure;  // null if removed during a dispatch
        Ref<Object> source;
    };

    void Add(const Shared<MethodClosure>& closure, const Ref<Object>& source);
    void Remove(const std::function<bool(const MethodClosure&)>& isGone);
    const Listener* Find(const std::function<bool(const MethodClosure&)>& matches) const;
    bool IsEmpty() const { return _count == 0; }

    // Calls `call` for each listener until it returns false. Listeners removed meanwhile are skipped. Those added
    // meanwhile are visited, unless the last listener added them.
    void Each(const std::function<bool(const Listener& listener)>& call);

private:
    bool HasAfter(std::size_t place) const;

    std::vector<Listener> _listeners;
    std::size_t _count = 0;
    int _calls = 0;  // dispatches in progress; removal is deferred until 0
};

}  // namespace rail::as3r
