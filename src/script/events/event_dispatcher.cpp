#include "script/events/event_dispatcher.h"

#include "base/error/exception.h"
#include "script/access/closures.h"
#include "script/access/enter_frame_registry.h"
#include "script/dynamic/flash_core.h"

namespace rail::as3r {

EventDispatcher::EventDispatcher() = default;
EventDispatcher::~EventDispatcher() = default;

void EventDispatcher::addEventListener(const String& type, const Shared<MethodClosure>& listener, bool, std::int32_t,
                                       bool) {
    if (!listener) throw NullArgumentException("the listener for \"" + type.Str() + "\" is null");
    if (type == Event::ENTER_FRAME) return FlashCore::EnterFrameEventChain().add(listener, this);
    std::shared_ptr<ListenerChain>& chain = _eventDic[type];
    if (chain == nullptr) chain = std::make_shared<ListenerChain>();
    const auto isEqual = [&](const MethodClosure& other) { return MethodClosure::equals(&other, listener.Get()); };
    if (chain->Find(isEqual) == nullptr) chain->Add(listener, this);
}

void EventDispatcher::removeEventListener(const String& type, const MethodClosure& listener, bool) {
    if (type == Event::ENTER_FRAME) return FlashCore::EnterFrameEventChain().remove(listener);
    const auto* entry = _eventDic.Find(type);
    if (entry == nullptr) return;
    const std::shared_ptr<ListenerChain> chain = *entry;
    chain->Remove([&](const MethodClosure& other) { return MethodClosure::equals(&other, &listener); });
    if (chain->IsEmpty()) _eventDic.Erase(type);
}

void EventDispatcher::removeEventListeners(const String& type) {
    const auto empty = [](ListenerChain& chain) { chain.Remove([](const MethodClosure&) { return true; }); };
    if (!type.IsNullOrEmpty()) {
        if (const auto* entry = _eventDic.Find(type)) empty(**entry);
        _eventDic.Erase(type);
        return;
    }
    for (const auto& entry : _eventDic) empty(*entry.value);
    _eventDic.Clear();
}

void EventDispatcher::dispatchEvent(Event& event) {
    const auto* entry = _eventDic.Find(event.type);
    if (entry == nullptr) return;
    event.currentTarget = event.target = this;
    const std::shared_ptr<ListenerChain> chain = *entry;
    const Value argument = &event;
    chain->Each([&](const ListenerChain::Listener& listener) {
        listener.closure->call({}, {&argument, 1});
        return !event.stopFlag;
    });
}

void EventDispatcher::dispatchEvent(const String& type) { dispatchEvent(*MakeShared<Event>(type)); }

bool EventDispatcher::hasEventListener(const String&) const { throw NotImplementedException("not implemented"); }
bool EventDispatcher::willTrigger(const String&) const { throw NotImplementedException("not implemented"); }

}  // namespace rail::as3r
