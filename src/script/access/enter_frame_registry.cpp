/*
 * Keeps frame listeners in a chain and skips adding one whose owner and function name are already
 * there. Adding and removing use the same predicate, so a listener can be removed through another
 * closure object with the same owner and name.
 */
#include "script/access/enter_frame_registry.h"

#include "base/error/exception.h"

namespace rail::as3r {

namespace {

Ref<Object> OwnerOf(const BindingMethodClosure& listener) { return listener.SavedThis().GetObject(); }

// Returns a predicate that matches closures by owner and function name.
auto Matches(const Ref<Object>& owner, const String& funcName) {
    // Checked while the predicate is built, so add and remove throw before they touch the chain.
    if (!owner) throw NullArgumentException("the listener " + funcName.Str() + " has no owner");
    return [=](const MethodClosure& registered) {
        const auto* bound = dynamic_cast<const BindingMethodClosure*>(&registered);
        // A bound closure has no SavedSelf, so its receiver stands in. A plain and a bound
        // listener with the same owner and name therefore count as the same.
        const Ref<Object> other = bound == nullptr ? registered.SavedSelf() : OwnerOf(*bound);
        return other == owner && registered.FuncName() == funcName;
    };
}

}  // namespace

void DicBindingMethodClosureAndChain::add(const Shared<MethodClosure>& listener, const Ref<Object>& obj) {
    if (_chain.Find(Matches(listener->SavedSelf(), listener->FuncName())) == nullptr) _chain.Add(listener, obj);
}

void DicBindingMethodClosureAndChain::add(const Shared<BindingMethodClosure>& listener, const Ref<Object>& obj) {
    if (_chain.Find(Matches(OwnerOf(*listener), listener->FuncName())) == nullptr) _chain.Add(listener, obj);
}

void DicBindingMethodClosureAndChain::remove(const MethodClosure& listener) {
    _chain.Remove(Matches(listener.SavedSelf(), listener.FuncName()));
}

void DicBindingMethodClosureAndChain::remove(const BindingMethodClosure& listener) {
    _chain.Remove(Matches(OwnerOf(listener), listener.FuncName()));
}

}  // namespace rail::as3r
