#pragma once

#include "script/access/closures.h"
#include "script/access/listener_chain.h"

namespace rail::as3r {

// Per-frame listeners, one per owner and function name. Here a bound closure's owner is its receiver.
class DicBindingMethodClosureAndChain {
public:
    // Throws NullArgumentException for a closure without an owner. An existing listener is kept.
    void add(const Shared<MethodClosure>& listener, const Ref<Object>& obj);
    void add(const Shared<BindingMethodClosure>& listener, const Ref<Object>& obj);
    void remove(const MethodClosure& listener);  // regardless of the object it was registered on
    void remove(const BindingMethodClosure& listener);
    bool isEmpty() const { return _chain.IsEmpty(); }
    ListenerChain& Chain() { return _chain; }

private:
    ListenerChain _chain;
};

}  // namespace rail::as3r
