#pragma once

#include <functional>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"

namespace rail::as3r {

class MethodClosure;

// Closures in the order in which they joined, each with the object that it was registered on. The
// chain may change while its listeners are being called.
class ListenerChain {
public:
    struct Listener {
        Shared<MethodClosure> closure;  // null once it was removed during a call
        Ref<Object> source;
    };

    void Add(const Shared<MethodClosure>& closure, const Ref<Object>& source);
    void Remove(const std::function<bool(const MethodClosure&)>& isGone);
    const Listener* Find(const std::function<bool(const MethodClosure&)>& matches) const;
    bool IsEmpty() const { return _count == 0; }

    // Calls the listeners one after the other until `call` answers false. One that is removed before its
    // turn is passed over; one that joins meanwhile gets its turn, unless the last listener added it.
    void Each(const std::function<bool(const Listener& listener)>& call);

private:
    bool HasAfter(std::size_t place) const;

    std::vector<Listener> _listeners;
    std::size_t _count = 0;
    int _calls = 0;  // under way; removed ones keep their places meanwhile
};

}  // namespace rail::as3r
