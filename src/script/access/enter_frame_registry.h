#pragma once

#include "script/access/closures.h"
#include "script/access/listener_chain.h"

namespace rail::as3r {

// The listeners that are called once a frame: one for each owner and function name. A bound closure
// belongs to its receiver here.
class DicBindingMethodClosureAndChain {
public:
    // Throws NullArgument for a closure without an owner, and keeps the one that is there.
    void add(const Shared<MethodClosure>& listener, const Ref<Object>& obj);
    void add(const Shared<BindingMethodClosure>& listener, const Ref<Object>& obj);
    void remove(const MethodClosure& listener);  // whatever it was registered on
    void remove(const BindingMethodClosure& listener);
    bool isEmpty() const { return _chain.IsEmpty(); }
    ListenerChain& Chain() { return _chain; }

private:
    ListenerChain _chain;
};

}  // namespace rail::as3r
